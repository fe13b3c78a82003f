import MessageBox from "vek/m/MessageBox";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import layers from "vek/ui/core/popup/layers";
import build from "vek/ui/loader/build";
import getText from "./getText";

const ID = "vek-brelm-reload";
const RELOADS = { UPDATED: build.renew, SIGNED_OUT: () => location.reload() };

/** Why a page gets nothing more from its server until it is loaded anew. */
export type Reason = keyof typeof RELOADS;

/** During which the user has turned an offer down last. */
let declinedIn: object | undefined;

/**
 * Leaves it to the user when the page may go.
 * @param visit That of the app which lacks a file. Others may still fail on their way, and the user is asked once for all.
 */
export default function offerReload(reason: Reason, visit?: object): void {
  // An offer that was just turned down still fades, and is none any more.
  layers.finishClosings();
  if (ElementRegistry.byId(ID) || (visit && visit === declinedIn)) return;
  const [reload, stay] = [getText(`${reason}_RELOAD`), getText(`${reason}_STAY`)];
  MessageBox.confirm(getText(`${reason}_HINT`), {
    id: ID,
    title: getText(`${reason}_TITLE`),
    actions: [reload, stay],
    onClose(action) {
      if (action === reload) RELOADS[reason]();
      else declinedIn = visit;
    },
  });
}
