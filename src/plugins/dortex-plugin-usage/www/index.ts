import { listen } from "../../common/notices";
import { checkSendUserPermissionToServer } from "./startAfterLogon";
import Usage from "./Usage";

declare global {
  interface Vek {
    Usage: Usage;
  }
}

vek.Usage = new Usage();
listen<unknown[] | undefined>("onVekLogonSuccess", (notice) => checkSendUserPermissionToServer(vek.Usage, notice));

export default vek.Usage;
