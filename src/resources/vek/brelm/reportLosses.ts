import MessageBox from "vek/m/MessageBox";
import type { VekEvent } from "vek/ui/base/Event";
import sentChanges, { type LostChange } from "vek/ui/model/sentChanges";
import type Lifetime from "vek/ui/util/Lifetime";
import getText from "./getText";

/** Tells the user of what an app had sent before it was left, and what was refused since. */
export default function reportLosses(lifetime: Lifetime): void {
  let texts = new Set<string>();
  const tell = () => {
    MessageBox.error([...texts].join("\n"), { title: getText("NOT_SAVED") });
    texts = new Set();
  };
  const note = (event: VekEvent<LostChange>) => {
    const { entries, reason = "" } = event.getParameters();
    const text = entries ? getText("ENTRIES_NOT_SAVED", [entries]) : getText("CHANGE_NOT_SAVED");
    texts.add(`${text} ${reason}`.trim());
    // A service refuses what has come together in one answer.
    lifetime.start("losses", 0, tell);
  };
  sentChanges.losses.attachEvent("loss", note);
  lifetime.own(() => sentChanges.losses.detachEvent("loss", note));
}
