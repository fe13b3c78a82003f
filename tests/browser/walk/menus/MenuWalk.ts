import Button from "vek/m/Button";
import Input from "vek/m/Input";
import VBox from "vek/m/VBox";
import Menu from "vek/ui/unified/Menu";
import MenuItem from "vek/ui/unified/MenuItem";
import clock from "../clock";
import keyboard from "../keyboard";
import MenuReference, { type Entry } from "./MenuReference";
import { type Step, tell } from "./steps";

/** Between two strokes of a key that are not meant as one. */
const PAUSE = 500;
/** Whoever writes looks up only after a while. Until then, a menu that comes up takes no press. */
const WRITING = 1000;

const isLetter = (key: string): boolean => /^\w$/.test(key);

/** A user with fast hands at a button with a menu, and at the field after it, while the app changes the menu. */
export default class MenuWalk {
  private readonly host = document.body.appendChild(document.createElement("div"));
  private readonly reference = new MenuReference([
    { text: "Cut" },
    { text: "Copy" },
    { text: "Colours", entries: [{ text: "None", isOff: true }, { text: "Red" }, { text: "Blue" }] },
    { text: "Paste", isOff: true },
    { text: "Delete" },
  ]);
  private readonly chosen: MenuItem[] = [];
  private readonly menu = this.createMenu(this.reference.entries);
  private readonly button = new Button({
    text: "Menu",
    press: () => {
      const { button, menu } = this;
      menu.open(true, button, "begin top", "begin bottom", button.getDomRef() as HTMLElement);
    },
  });
  private readonly field = new Input();
  private isFast = false;
  private lastKey = "";

  /** @returns The story, if it ends with something else than what the keys said. */
  static async take(steps: Step[]): Promise<string | undefined> {
    clock.start();
    const walk = new MenuWalk();
    const story: string[] = [];
    try {
      await walk.begin();
      for (const step of steps) {
        story.push(tell(step));
        await walk.carryOut(step);
        const fault = walk.findFault();
        if (fault) return [...story, `* ${fault}`].join("\n  ");
      }
      return undefined;
    } finally {
      await walk.end();
      clock.stop();
    }
  }

  private async begin(): Promise<void> {
    this.menu.attachItemSelect((event) => this.chosen.push(event.getParameter("item") as MenuItem));
    new VBox({ items: [this.button, this.field] }).placeAt(this.host);
    await clock.pass(PAUSE);
    this.button.focus();
  }

  private createMenu(entries: Entry[]): Menu {
    return new Menu({ items: entries.map((entry) => this.createItem(entry)) });
  }

  private createItem({ entries, isOff, text }: Entry): MenuItem {
    return new MenuItem({ text, enabled: !isOff, submenu: entries && this.createMenu(entries) });
  }

  private async carryOut(step: Step): Promise<void> {
    const { menu, reference } = this;
    const { entries } = reference;
    const paste = entries.at(-2) as Entry;
    const items = menu.getItems() as MenuItem[];
    const isInField = reference.focus === "field";
    // What was opened or chosen before is meant as it was then.
    const isTurn = step.do !== "press" && (step.do === "go back" || step.do === "disable" || !menu.bOpen);
    if (isTurn) await keyboard.rest();
    switch (step.do) {
      case "have fast hands":
        this.isFast = true;
        break;
      case "press":
        if (isInField && step.key.length > 1) return;
        if (isLetter(this.lastKey) && !isLetter(step.key)) await clock.pass(WRITING);
        // The same twice in a moment is a double press.
        if (step.key === this.lastKey) await clock.pass(PAUSE);
        this.lastKey = step.key;
        reference.presses(step.key);
        if (step.isHeld && keyboard.canHold(step.key) && !isInField) await keyboard.hold(step.key);
        else await keyboard.press(step.key, this.isFast);
        break;
      case "go back":
        menu.close();
        this.button.focus();
        reference.close();
        break;
      case "insert":
        entries.unshift({ text: `New ${entries.length}` });
        menu.insertItem(this.createItem(entries[0]), 0);
        break;
      case "rename":
        entries[1].text = "Copy all";
        items[1].setText("Copy all");
        break;
      case "disable":
      case "enable":
        paste.isOff = step.do === "disable";
        items.at(-2)?.setEnabled(!paste.isOff);
        break;
    }
    await clock.pass(30);
  }

  private findFault(): string | undefined {
    const { chosen, field, isFast, menu, reference } = this;
    // A key that is still down may have yet to count.
    if (isFast && ["Enter", " "].includes(this.lastKey)) return undefined;
    const way: (string | undefined)[] = [];
    for (let open: Menu | null | undefined = menu.bOpen ? menu : null; open; open = open.oOpenedSubMenu)
      way.push((open.oHoveredItem as MenuItem | null)?.getText());
    const isInField = document.activeElement === field.getFocusDomRef();
    const seen = {
      chosen: chosen.map((item) => item.getText()),
      way,
      text: field.getValue(),
      focus: isInField ? "field" : "button",
    };
    const meant = {
      chosen: reference.chosen.map(({ text }) => text),
      way: reference.way,
      text: reference.text,
      focus: reference.focus,
    };
    const [is, wanted] = [seen, meant].map((state) => JSON.stringify(state));
    return is === wanted ? undefined : `${is}, and the keys said ${wanted}`;
  }

  private async end(): Promise<void> {
    await keyboard.rest();
    this.menu.destroy();
    vek.ui.getCore().getUIArea(this.host)?.destroy();
    this.host.remove();
    await clock.pass(PAUSE);
  }
}
