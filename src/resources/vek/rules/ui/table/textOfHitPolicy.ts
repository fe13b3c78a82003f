import getText from "../getText";
import library from "../library";

const { FirstMatch, AllMatch } = library.RuleHitPolicy;
const KEYS: Record<string, string | undefined> = { [FirstMatch]: "firstMatch", [AllMatch]: "allMatch" };

/** An unknown policy is shown as the rule names it. */
export default function textOfHitPolicy(policy: string): string {
  const key = KEYS[policy];
  return key ? getText(key) : policy;
}
