import Configuration from "vek/ui/core/Configuration";

/** On right-to-left pages time runs to the left. */
export default function isRTL(): boolean {
  return Configuration.current.getRTL();
}
