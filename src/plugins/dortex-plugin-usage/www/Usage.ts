import { listen } from "../../common/notices";
import { startAfterLogon } from "./startAfterLogon";
import UsageCollection from "./UsageCollection";

declare global {
  interface Vek {
    Usage: UsageCollection;
  }
}

vek.Usage = new UsageCollection();
listen<unknown[] | undefined>("onVekLogonSuccess", (notice) => startAfterLogon(vek.Usage, notice));

export default vek.Usage;
