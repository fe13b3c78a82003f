import Button from "vek/m/Button";
import Dialog from "vek/m/Dialog";
import Input from "vek/m/Input";
import MessageToast from "vek/m/MessageToast";
import MultiInput from "vek/m/MultiInput";
import Token from "vek/m/Token";
import Tokenizer from "vek/m/Tokenizer";
import leftEntries from "vek/ui/base/leftEntries";
import Item from "vek/ui/core/Item";
import JSONModel from "vek/ui/model/json/JSONModel";
import { describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, own, show } from "../../show";
import { actAsPhone, click, itemsOf, nodeOf, record, showFirst } from "./fieldHelpers";

const tokensOf = (texts: string) => texts.split(" ").map((text) => new Token({ text, editable: !text.endsWith("!") }));
const textsOf = (tokens: Token[]) => tokens.map((token) => token.getText()).join(" ");
const inputOf = (field?: { getDomRef(suffix: string): HTMLElement | null }) =>
  nodeOf(field, "inner") as HTMLInputElement;

function updatesOf(source: MultiInput | Tokenizer): string[] {
  const notes: string[] = [];
  source.attachEvent("tokenUpdate", (event) => {
    const tokens = [...event.getParameter("addedTokens"), ...event.getParameter("removedTokens")];
    notes.push(`${event.getParameter("type")} ${textsOf(tokens)}`);
  });
  return notes;
}

function clipboardEvent(type: string, text = ""): DataTransfer {
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", text);
  document.activeElement?.dispatchEvent(new ClipboardEvent(type, { clipboardData, bubbles: true, cancelable: true }));
  return clipboardData;
}

describe("a tokenizer", () => {
  test("selects by tap, Shift, Ctrl and arrows, and copies the selection", async () => {
    const tokenizer = show(new Tokenizer({ tokens: tokensOf("a b c d e") }));
    const steps = [
      [1, [], "b"],
      [3, ["Shift"], "b c d"],
      [4, ["Shift"], "b c d e"],
      [2, ["Control"], "b d e"],
      [1, [], "b"],
    ] as const;
    for (const [index, modifiers, selected] of steps) {
      await userEvent.click(nodeOf(tokenizer.getTokens()[index]).children[0], { modifiers: [...modifiers] });
      expect(textsOf(tokenizer.getSelectedTokens())).toBe(selected);
    }
    await userEvent.keyboard("{ArrowLeft}{ArrowLeft}");
    expect(textsOf(tokenizer.getSelectedTokens())).toBe("a");
    await userEvent.keyboard("{Control>}a{/Control}");
    expect(clipboardEvent("copy").getData("text/plain")).toBe("a\r\nb\r\nc\r\nd\r\ne");
    await userEvent.click(nodeOf(tokenizer.getTokens()[1]).children[0]);
    expect([clipboardEvent("cut").getData("text/plain"), textsOf(tokenizer.getTokens())]).toEqual(["b", "a c d e"]);
  });

  test("deletes only editable tokens, and reports only those", async () => {
    const tokenizer = show(new Tokenizer({ tokens: tokensOf("a b! c d") }));
    const updates = updatesOf(tokenizer);
    await userEvent.click(nodeOf(tokenizer.getTokens()[3], "icon"));
    tokenizer.focus();
    await userEvent.keyboard("{Tab}{Control>}a{/Control}{Delete}");
    expect(textsOf(tokenizer.getTokens())).toBe("b!");
    expect(updates).toEqual(["removed d", "removed a c"]);
  });
});

describe("a multi input", () => {
  test("makes tokens of typed and chosen texts, up to its limit, and gives them up by Backspace", async () => {
    const field = show(new MultiInput({ maxTokens: 2, suggestionItems: itemsOf("Bergen", "Berlin") }));
    const updates = updatesOf(field);
    await userEvent.type(inputOf(field), " Oslo {Enter}Ber");
    await expect.poll(() => field._isSuggestionPopupOpen()).toBe(true);
    await userEvent.keyboard("{ArrowDown}{ArrowDown}{Enter}");
    expect([field.getTokens()[1].getKey(), field.getValue()]).toEqual(["berlin", ""]);
    await userEvent.keyboard("x{Enter}");
    expect([field.getValue(), field.getValueStateText()]).toEqual(["x", "Maximum number of values: 2"]);
    await userEvent.keyboard("{Backspace}{Backspace}{Backspace}y");
    expect(updates).toEqual(["added Oslo", "added Berlin", "removed Berlin"]);
    expect(field.getValue()).toBe("y");
  });

  test("takes the suggestion that was typed or pasted before any are shown, first the one with these very letters", async () => {
    const names = ["mW", "MW", "Kim"];
    const suggestionItems = names.map((text, key) => new Item({ text, key: String(key) }));
    const field = show(new MultiInput({ suggestionItems }));
    await userEvent.click(inputOf(field));
    await userEvent.keyboard("MW{Enter}");
    clipboardEvent("paste", "kim\nmW");
    await expect
      .poll(() => field.getTokens().map((token) => token.getKey() || token.getText()))
      .toEqual(["1", "2", "0"]);
  });

  test("makes a token of what the user leaves behind, but not on the way to a dialog that helps", async () => {
    const field = show(new MultiInput({ tokens: tokensOf("a") }));
    const help = own(new Dialog({ content: new Input() }));
    await userEvent.type(inputOf(field), "b");
    help.open();
    await expect.poll(() => help.getDomRef()?.contains(document.activeElement)).toBe(true);
    expect([textsOf(field.getTokens()), field.getValue()]).toEqual(["a", "b"]);
    help.close();
    await expect.poll(() => document.activeElement).toBe(inputOf(field));
    await userEvent.tab();
    await userEvent.type(inputOf(field), "a");
    await userEvent.tab();
    expect([textsOf(field.getTokens()), field.getValue()]).toEqual(["a b", ""]);
  });

  test("makes a token of a text that the user has turned from to another token, when the app hides the field", async () => {
    const field = show(new MultiInput({ tokens: tokensOf("a") }));
    await userEvent.type(inputOf(field), "b");
    field.getTokens()[0].focus();
    expect([textsOf(field.getTokens()), field.getValue()]).toEqual(["a", "b"]);
    field.setVisible(false);
    await expect.poll(() => [textsOf(field.getTokens()), field.getValue()]).toEqual(["a b", ""]);
  });

  test("leaves a refused text, and what was typed while a validator took its time", async () => {
    const field = show(new MultiInput());
    let answer = (_token: Token) => {};
    field.addValidator(({ text }) => (text === "no" ? null : new Promise((resolve) => (answer = resolve))));
    await userEvent.type(inputOf(field), "no{Enter}");
    expect([field.getValue(), field.getTokens()]).toEqual(["no", []]);
    await userEvent.keyboard("w{Enter}!");
    answer(new Token({ text: "NOW" }));
    await expect.poll(() => textsOf(field.getTokens())).toBe("NOW");
    expect(field.getValue()).toBe("!");
  });

  test("enters what was refused, or was still being checked, again when its record is back, and nowhere else", async () => {
    const told = vi.spyOn(MessageToast, "show").mockImplementation(() => {});
    const model = new JSONModel([{ tags: ["a"] }, { tags: ["b"] }]);
    const tokens = { path: "tags", template: new Token({ text: "{}" }), templateShareable: false };
    const field = show(new MultiInput({ tokens }).setModel(model));
    field.attachTokenUpdate(() => {
      const tags = field.getTokens().map((token) => token.getText());
      model.setProperty("tags", tags, field.getBindingContext());
    });
    const answers: (() => void)[] = [];
    const answer = (text: string) => new Promise<Token>((resolve) => answers.push(() => resolve(new Token({ text }))));
    field.addValidator(({ text }) => (text === "no" ? null : answer(text)));
    field.bindElement("/0");
    await userEvent.type(inputOf(field), "no{Enter}");
    field.bindElement("/1");
    expect(field.getValue()).toBe("");
    field.bindElement("/0");
    await expect.poll(() => field.getValue()).toBe("no");

    await userEvent.fill(inputOf(field), "late");
    await userEvent.keyboard("{Enter}");
    field.bindElement("/1");
    expect([field.getValue(), told.mock.lastCall?.[0]]).toEqual(["", expect.stringContaining("“late” was not added")]);
    answers[0]();
    await new Promise((resolve) => setTimeout(resolve));
    expect([textsOf(field.getTokens()), field.getValue()]).toEqual(["b", ""]);
    field.bindElement("/0");
    await expect.poll(() => answers.length).toBe(2);
    answers[1]();
    await expect.poll(() => model.getData()).toEqual([{ tags: ["a", "late"] }, { tags: ["b"] }]);
    expect([textsOf(field.getTokens()), field.getValue()]).toEqual(["a late", ""]);
  });

  test("makes one token of each new pasted line, unless that is prevented", async () => {
    const field = show(new MultiInput({ tokens: tokensOf("a"), maxTokens: 3 }));
    const updates = updatesOf(field);
    field.focus();
    field.attachEventOnce("_validateOnPaste", (event) => {
      event.preventDefault();
      queueMicrotask(() => clipboardEvent("paste", "a\r\n \nb\tc\nd"));
    });
    clipboardEvent("paste", "x\ny");
    await expect.poll(() => updates).toEqual(["added b c"]);
  });

  test("keeps pasted names for which there is no room, marked, and their record lacks them", async () => {
    const model = new JSONModel({ tags: ["a"] });
    const tokens = { path: "/tags", template: new Token({ text: "{}" }), templateShareable: false };
    const field = show(new MultiInput({ maxTokens: 3, tokens }).setModel(model));
    field.attachTokenUpdate(() =>
      model.setProperty(
        "/tags",
        field.getTokens().map((token) => token.getText()),
      ),
    );
    field.focus();
    clipboardEvent("paste", "b\na\nc\nd\ne");
    await expect.poll(() => field.getValue()).toBe("d\te");
    expect([model.getProperty("/tags"), field.getValueState()]).toEqual([["a", "b", "c"], "Error"]);
    expect(leftEntries.exist()).toBe(true);
    await userEvent.click(nodeOf(field.getTokens()[0], "icon"));
    await userEvent.keyboard("{End}{Backspace}{Backspace}{Enter}");
    expect([model.getProperty("/tags"), field.getValueState()]).toEqual([["b", "c", "d"], "None"]);
    expect(leftEntries.exist()).toBe(false);
  });

  test("selects its text and then its tokens by Ctrl+A", async () => {
    const field = show(new MultiInput({ value: "x", tokens: tokensOf("a b") }));
    field.focus();
    await userEvent.keyboard("{Control>}a{/Control}");
    expect([field.getSelectedText(), field._tokenizer.getSelectedTokens()]).toEqual(["x", []]);
    await userEvent.keyboard("{Control>}a{/Control}{Delete}");
    expect([field.getValue(), field.getTokens()]).toEqual(["", []]);
  });

  test("on several lines, is expanded for as long as the user is in it", async () => {
    const model = new JSONModel({ names: ["a", "b", "c"] });
    const tokens = { path: "/names", template: new Token({ text: "{}" }), templateShareable: false };
    const field = show(new MultiInput({ enableMultiLineMode: true, tokens }).setModel(model));
    const other = show(new Button({ text: "Next" }));
    const indicator = () => field.$().find(".vekMMultiInputIndicator").text();
    expect([indicator(), inputOf(field).style.opacity]).toEqual(["2 more", "0"]);
    field.focus();
    await userEvent.keyboard("d{Enter}");
    draw();
    expect([indicator(), field.$("border").hasClass("vekMMultiInputMultiModeBorder")]).toEqual(["", true]);
    other.focus();
    await expect.poll(indicator).toBe("3 more");
    model.setData({ names: ["x", "y"] });
    draw();
    expect(indicator()).toBe("1 more");
    expect(textsOf(own(field.clone()).getTokens())).toBe("x y");
  });

  test("on a phone, collects in its dialog, which stays open", async () => {
    actAsPhone();
    const field = show(new MultiInput({ tokens: tokensOf("a"), suggestionItems: itemsOf("Bergen") }));
    const changes = record(field, { tokenChange: "type" });
    await userEvent.click(inputOf(field));
    await expect.poll(() => document.activeElement === inputOf(field._oSuggestions.popup.field)).toBe(true);
    await userEvent.keyboard("Oslo{Enter}Be");
    await expect.poll(() => nodeOf(field._oSuggestions.list.control?.getItems()[0])).toBeTruthy();
    await userEvent.click(nodeOf(field._oSuggestions.list.control?.getItems()[0]));
    await expect.poll(() => field._oSuggestions.popup.control?.$().find(".vekMTokenText").text()).toBe("BergenOsloa");
    await userEvent.keyboard("B");
    field.closeMultiLine();
    await expect.poll(() => field.$().find(".vekMTokenText").text()).toBe("aOsloBergenB");
    expect([field.getValue(), changes.length]).toEqual(["", 3]);
  });
});

test("a text becomes a token though the app locks the field when it hears of it", async () => {
  const field = new MultiInput();
  showFirst(field, null);
  field.attachChange(() => field.setEditable(false));
  await click(field.getFocusDomRef());
  await userEvent.keyboard("one{Tab}");
  expect([field.getTokens().map((token) => token.getText()), field.getValue()]).toEqual([["one"], ""]);
});
