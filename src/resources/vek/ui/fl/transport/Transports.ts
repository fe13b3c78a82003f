import type Change from "../Change";
import connection from "../connection";

/** Hands stored changes on: to a transport, or to all users. */
export default class Transports {
  _convertToChangeTransportData(changes: Change[]): string[] {
    return changes.map((change) => change.getId());
  }

  async makeChangesTransportable(parameters: { transportId: string; changeIds: string[] }): Promise<void> {
    if (!parameters.transportId) throw new Error("No transport was chosen.");
    await connection.get().makeChangesTransportable(parameters);
  }
}
