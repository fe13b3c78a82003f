import type { RegistrationContext } from "../../../../container/logon/records";
import { originOf } from "../../../../plugins/common/server";

const LONGEST = 80;

/** The host that a registration's password goes to, as the browser reads the address. What it ends with says whose it is. */
export default function destinationOf(server: RegistrationContext): string {
  const address = originOf(server);
  if (!server.serverHost || !URL.canParse(address)) return "";
  const { host } = new URL(address);
  return host.length > LONGEST ? `…${host.slice(-LONGEST)}` : host;
}
