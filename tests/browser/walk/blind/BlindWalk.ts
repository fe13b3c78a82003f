import clock from "../clock";
import keyboard from "../keyboard";
import { createControls, createPlainForm, type Form } from "./forms";
import { isText, type Part, tell } from "./parts";

/** Between two strokes. */
const MOMENT = 40;

/** Somebody who knows a form by heart, and fills it in without looking: once as one of the browser's own, once of controls. */
export default class BlindWalk {
  /** The fields that he means to go through. */
  private readonly known: number[] = [];

  /** @returns The story, if a letter isn't where the plain form has it. */
  static async take(parts: Part[]): Promise<string | undefined> {
    clock.start();
    try {
      const walk = new BlindWalk(parts);
      const [wanted, found] = [await walk.fillInPlain(), await walk.fillInControls()];
      const fault = walk.findFault(wanted, found);
      return fault && [...parts.map(tell), `* ${fault}`].join("\n  ");
    } finally {
      await clock.pass(2000);
      clock.stop();
    }
  }

  private constructor(private readonly parts: Part[]) {
    let isEntered = false;
    for (const [index, part] of parts.entries()) {
      if (!isText(part)) continue;
      const isKnown: boolean = part.comes === "at once" || (part.comes === "enabled" && isEntered);
      if (isKnown) this.known.push(index);
      isEntered = isKnown && part.text !== "" && part.text !== part.value;
    }
  }

  private fillInPlain(): Promise<string[]> {
    return this.fillIn(createPlainForm(this.parts, this.next, (index) => this.known.includes(index)));
  }

  private fillInControls(): Promise<string[]> {
    return this.fillIn(createControls(this.parts, this.next));
  }

  /** What is only enabled by the entry can't get the focus before that is taken. */
  private readonly next = (index: number): number | undefined => {
    const next = this.known.find((later) => later > index);
    return next && this.parts[next].comes === "at once" ? next : undefined;
  };

  private async fillIn(form: Form): Promise<string[]> {
    const { known, parts } = this;
    try {
      form.nodes()[known[0]]?.focus();
      for (const index of known) {
        const { covers, hasFastHands, text } = parts[index];
        for (const [at, letter] of [...text].entries()) {
          await this.press(letter, hasFastHands);
          if (at === 0) form.setBusy(covers);
        }
        for (const key of this.findWayOn(index)) await this.press(key, hasFastHands);
      }
      await keyboard.rest();
      return form.nodes().map((node) => (node as HTMLInputElement | null)?.value ?? "");
    } finally {
      await keyboard.rest();
      form.setBusy(undefined);
      form.end();
    }
  }

  private async press(key: string, isFast: boolean): Promise<void> {
    await keyboard.press(key, isFast);
    await clock.pass(MOMENT);
  }

  /** He knows what else can be reached between two fields. */
  private findWayOn(index: number): string[] {
    const { known, parts } = this;
    const { by, is, text } = parts[index];
    const next = known.find((later) => later > index);
    if (next === undefined) return [];
    if (this.next(index) && is === "code" && text.length === 4) return [];
    if (this.next(index) && by === "Enter" && is !== "note") return ["Enter"];
    const between = parts.slice(index + 1, next).filter((part) => !isText(part) && part.comes === "at once");
    return ["Tab", ...between.map(() => "Tab")];
  }

  /** What a busy sign has taken is lost as a whole, and with it what follows without a pause. A message lets the text end. */
  private findFault(wanted: string[], found: string[]): string | undefined {
    const { known, parts } = this;
    const covered = known.find((index) => parts[index].covers && parts[index].text) ?? parts.length;
    const coveredFrom = parts[covered]?.covers === "message" ? covered + 1 : covered;
    const index = found.findIndex((text, at) => {
      const isUntouched = text === "" || text === parts[at].value;
      return text !== wanted[at] && !(isUntouched && at >= coveredFrom);
    });
    return index < 0 ? undefined : `part ${index + 1} holds "${found[index]}" in place of "${wanted[index]}"`;
  }
}
