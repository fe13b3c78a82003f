import HBox from "vek/m/HBox";
import type Panel from "vek/m/Panel";
import Text from "vek/m/Text";
import { introduction, paragraph, title } from "../frame/controls";
import type Field from "../frame/Field";
import { nextId } from "../pageObject";
import { text } from "../texts";
import { type Policy, type Rule, rulesOf } from "./policy";

interface Row {
  rule: Rule;
  words: Text;
  box: HBox;
  check: Text;
}

/** Lists the rules for a new passcode, and ticks those that are met. */
export default class PolicyPanel {
  readonly panel: Panel;
  passcodeValid = false;
  private readonly rows: Row[];

  constructor(policy: Policy, heading: string, instructionKey: string) {
    console.log(`passcode policy: ${JSON.stringify(policy)}`);
    this.rows = rulesOf(policy).map(createRow);
    this.panel = introduction("passcode_policy_panel", [
      title("passcode_policy_toolbar_label", heading),
      new HBox(nextId("panel_hbox"), { items: [paragraph(nextId("text"), text(instructionKey))] }),
      ...this.rows.map(({ box }) => box),
    ]);
  }

  /** Has screen readers tell the rules at the field, whose user doesn't come by the list. */
  describe({ input }: Field): void {
    for (const { words } of this.rows) input.addAriaDescribedBy(words);
  }

  /** An empty passcode is never valid, whatever the rules. */
  checkInputPasscode(passcode: string): void {
    this.passcodeValid = passcode !== "";
    for (const { rule, box, check } of this.rows) {
      const isMet = rule.isMet(passcode);
      check.setText(isMet ? "✓" : "");
      box.toggleStyleClass("korvLogonRuleMet", isMet);
      this.passcodeValid &&= isMet;
    }
  }
}

/** The style sheet moves the mark to the row's start, into the room that the empty box keeps for it. */
function createRow(rule: Rule): Row {
  const check = new Text(nextId("passcode_policy_checks")).addStyleClass("korvLogonRuleMark");
  const words = new Text(nextId("passcode_policy_text"), { textAlign: "Begin" }).setText(text(rule.key, rule.amount));
  const items = [new HBox(nextId("placeholder_hbox"), { width: "1.25rem" }), words, check];
  const box = new HBox(nextId("panel_hbox"), { renderType: "Bare", items }).addStyleClass("korvLogonRule");
  return { rule, words, box, check };
}
