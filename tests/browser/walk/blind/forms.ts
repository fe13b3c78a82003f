/*
 * Builds the same drawn form twice over, once of the library's controls and once of plain browser
 * elements, so that typing into both can be compared. In both, a part that comes later waits for a
 * change of the nearest text field before it, and Enter or a full code leads on to the field that
 * `next` names. Callers reach the parts through `nodes()`, by index, and must call `end()` to take
 * the form off the page.
 */
import Button from "vek/m/Button";
import ComboBox from "vek/m/ComboBox";
import DatePicker from "vek/m/DatePicker";
import Input from "vek/m/Input";
import InstanceManager from "vek/m/InstanceManager";
import Link from "vek/m/Link";
import MessageBox from "vek/m/MessageBox";
import TextArea from "vek/m/TextArea";
import VBox from "vek/m/VBox";
import BusyIndicator from "vek/ui/core/BusyIndicator";
import JSONModel from "vek/ui/model/json/JSONModel";
import { isText, type Part } from "./parts";

export interface Form {
  /** Of each part, while it is shown. */
  nodes(): (HTMLElement | null)[];
  setBusy(covers: Part["covers"]): void;
  end(): void;
}

/** The field to which a part leads by itself, or with Enter. */
type Next = (index: number) => number | undefined;

const FIELDS = { field: Input, code: Input, choice: ComboBox, date: DatePicker, note: TextArea };
const FULL = 4;

/**
 * Selecting has the next letter replace the old value. The node must be a text field, as links and
 * buttons have no `select()`.
 */
function enter(node: HTMLElement | null): void {
  node?.focus();
  (node as HTMLInputElement | null)?.select();
}

export function createControls(parts: Part[], next: Next): Form {
  const host = document.body.appendChild(document.createElement("div"));
  const model = new JSONModel({ entered: {} });
  let entry = -1;
  const controls = parts.map((part, index) => {
    // Without a next field, the focus stays in the part's own one.
    const goOn = () => enter(controls[next(index) ?? index].getFocusDomRef());
    // `entry` still names the field before this part here. Ahead of the first text field it is -1,
    // a path that is never set, so such a part stays hidden or disabled.
    const isEntered = { path: `/entered/${entry}`, formatter: Boolean };
    const settings = { visible: part.comes !== "shown" || isEntered, enabled: part.comes !== "enabled" || isEntered };
    if (part.is === "link") return new Link({ text: "Stock", ...settings });
    if (part.is === "button") return new Button({ text: "Reset", ...settings });
    entry = index;
    const change = () => model.setProperty(`/entered/${index}`, true);
    const field = new FIELDS[part.is]({ value: part.value, change, ...settings });
    const isFull = () => part.is === "code" && (field.getFocusDomRef() as HTMLInputElement).value.length === FULL;
    // "1234" leads on with its fourth letter, while "12" waits for Enter or Tab.
    field.addEventDelegate({ onvekenter: goOn, oninput: () => isFull() && goOn() });
    return field;
  });
  const form = new VBox({ items: [...controls, new Button()], busyIndicatorDelay: 0 }).setModel(model).placeAt(host);
  vek.ui.getCore().applyChanges();
  return {
    nodes: () => controls.map((control) => control.getFocusDomRef()),
    // Without `covers`, both busy signs go, but an open message box stays until `end()` closes it.
    setBusy(covers) {
      form.setBusy(covers === "form");
      if (covers === "page") BusyIndicator.show(0);
      else BusyIndicator.hide();
      if (covers === "message") MessageBox.error("There is no connection.");
    },
    end() {
      InstanceManager.closeAllDialogs();
      vek.ui.getCore().getUIArea(host)?.destroy();
      host.remove();
    },
  };
}

/** Of the browser's own elements. What the user knows that an entry enables is enabled from the beginning. */
export function createPlainForm(parts: Part[], next: Next, isKnown: (index: number) => boolean): Form {
  const host = document.body.appendChild(document.createElement("div"));
  // Nothing fires "change" on this first target, so parts ahead of any text field stay hidden or
  // inert, as in the other form.
  let entry = new EventTarget();
  const nodes = parts.map((part, index) => {
    const node = document.createElement(
      { link: "a", button: "button", note: "textarea" }[part.is as string] ?? "input",
    );
    const former = entry;
    if (part.comes === "shown") {
      node.hidden = true;
      former.addEventListener("change", () => (node.hidden = false));
    } else if (part.comes === "enabled" && !isKnown(index)) {
      node.inert = true;
      former.addEventListener("change", () => (node.inert = false));
    }
    node.textContent = part.is === "link" || part.is === "button" ? part.is : "";
    if (part.is === "link") (node as HTMLAnchorElement).href = "#";
    host.append(node);
    if (!isText(part)) return node;
    entry = node;
    const field = Object.assign(node as HTMLInputElement, { defaultValue: part.value });
    const goOn = () => enter(nodes[next(index) ?? index]);
    // In a textarea, Enter starts a new line instead.
    if (part.is !== "note") field.addEventListener("keydown", ({ key }) => key === "Enter" && goOn());
    if (part.is === "code") field.addEventListener("input", () => field.value.length === FULL && goOn());
    return field;
  });
  host.append(document.createElement("button"));
  // Hidden parts count as null, but inert ones are still returned.
  return { nodes: () => nodes.map((node) => (node.hidden ? null : node)), setBusy() {}, end: () => host.remove() };
}
