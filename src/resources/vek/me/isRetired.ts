import Configuration from "vek/ui/core/Configuration";
import log from "vek.util.log";

/** Whether the app's compatibility version rules the control out; if so, an error names its successor. */
export default function isRetired(control: string, successor: string): boolean {
  if (Configuration.current.getCompatibilityVersion(`vekMe${control}`).compareTo("1.16") < 0) return false;
  log.error(
    `The vek.me.${control} control is not supported as of VekPelto version 1.16. Please us ${successor} instead.`,
  );
  return true;
}
