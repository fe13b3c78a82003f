import type Element from "vek/ui/core/Element";
import Change from "../Change";
import connection, { type TransportChoice } from "../connection";
import Settings from "../registry/Settings";
import Utils from "../Utils";

/** Finds the transport that carries changes to other systems. */
export default class TransportSelection {
  /** A system that publishes has nothing to ask. Gives nothing where there is no transport, or the user cancels. */
  async openTransportSelection(_change: Change | null, root: Element): Promise<TransportChoice | undefined> {
    const name = Utils.getComponentClassName(root);
    if ((await Settings.getInstance(name)).isKibEnabled()) return { transport: "PUBLISH", packageName: "" };
    return connection.get().chooseTransport?.(name);
  }

  /** Changes that have left the system need a transport for their deletion too. */
  async setTransports(changes: Change[], root: Element): Promise<void> {
    const handedOn = changes.filter((change) => change.getPackage() !== Change.LOCAL_PACKAGE);
    if (handedOn.length === 0) return;
    const choice = await this.openTransportSelection(null, root);
    if (!choice?.transport) throw new Error("No transport was chosen.");
    for (const change of handedOn) change.request = choice.transport;
  }
}
