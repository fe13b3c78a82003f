import Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import { expect, test, vi } from "vitest";
import { draw, show } from "../../../show";

/** Writes what it is told to, with its text wherever an "@" stands. */
const Sample = Control.extend("test.core.Sample", {
  metadata: {
    properties: { markup: "string", text: "string" },
    aggregations: { content: { singularName: "content" } },
  },
  renderer(output: RenderManager, sample: Control) {
    const text = sample.getProperty("text");
    output.open("div", { root: sample });
    for (const part of sample.getProperty("markup").split(/(@)/)) {
      if (part === "@") output.writeEscaped(text);
      else output.write(part);
    }
    output.renderControls((sample as unknown as { getContent(): Control[] }).getContent()).close("div");
  },
});

const sample = (markup: string, text: string, more = {}) => new Sample({ markup, text, ...more });

/** What a parser makes of the control's markup. */
function parsed(control: Control): string {
  const node = document.createElement("div");
  node.innerHTML = vek.ui.getCore().createRenderManager().getHTML(control);
  return node.innerHTML;
}

test.each([
  ["one text", "<b>@</b>", "a", "b", true],
  ["no text", "<b>c</b>", "a", "b", true],
  ["several texts", '<b title="c">@</b>: <i>@</i>, @', "a", "b", true],
  ["signs of the markup", "<b>@</b><i>c</i>", "a<b>&amp;\u00a0'\"", "<i>\"&lt;'</i>&\u00a0", true],
  ["signs in an attribute that stays", `<b title="&lt;&#39;&gt;&quot;">@</b>`, "a", "b", undefined],
  ["an attribute", '<b title="@">c</b>', "a", "b", false],
  ["an attribute with a sign of the markup", '<b title="x>@">a</b><i>a</i>', "a", "b", false],
  ["a text in a comment", "<!-- x>@ --><b>a</b><b>a</b>", "a", "b", false],
  ["a text that comes", "<b>@</b>", "", "b", false],
  ["a text that goes", "<b>@</b>", "a", "", false],
  ["a text among table rows", "<table><tr>@<td>c</td></tr></table>", "a", "b", false],
  ["a blank among table rows", "<table><tr>@<td>c</td></tr></table>", " ", "b", false],
  ["line ends", "<b>@</b>", "a\r\nb", "c\r\nd", false],
  ["a line end where parsers leave it out", "<pre>@</pre>", "a", "\nb", false],
  ["other characters' names", "<b>&copy; @</b>", "a", "b", false],
  ["a field's neighbour", "<input><b>@</b>", "a", "b", false],
])("%s: a control that is drawn anew shows what it writes, and keeps its nodes where only texts differ", (...row) => {
  const [, markup, before, after, isKept] = row;
  const control = show(sample(markup, before));
  const node = control.getDomRef();
  control.setProperty("text", after);
  draw();
  expect(control.getDomRef()?.outerHTML).toBe(parsed(control));
  if (isKept !== undefined) expect(control.getDomRef() === node).toBe(isKept);
});

test("what a script has changed in the page is drawn as it was written", () => {
  const control = show(sample("<b>@</b><i>c</i>", "a"));
  const changes: ((node: HTMLElement) => unknown)[] = [
    (node) => node.append("more"),
    (node) => node.classList.add("more"),
    (node) => node.querySelector("b")?.replaceChildren("other"),
    (node) => node.querySelector("b")?.prepend("more"),
    (node) => node.querySelector("i")?.remove(),
  ];
  for (const change of changes) {
    change(control.getDomRef() as HTMLElement);
    control.rerender();
    expect(control.getDomRef()?.outerHTML).toBe(parsed(control));
  }
});

test("whoever waits for a drawing gets new nodes to listen to, in a child too", () => {
  const inner = sample("<i>@</i>", "a");
  const outer = show(sample("<b>@</b>", "a", { content: [inner] }));
  const pressed = vi.fn();
  inner.addDelegate({ onAfterRendering: () => inner.getDomRef()?.addEventListener("click", pressed) });
  for (const text of ["b", "c", "d"]) {
    outer.setProperty("text", text);
    draw();
  }
  inner.getDomRef()?.click();
  expect(pressed).toHaveBeenCalledTimes(1);
});

test("a selection and a press outlast a new text beside them, and browser handlers are called once", () => {
  const control = show(sample("<b>@</b><i>some words</i>", "a"));
  const pressed = vi.fn();
  control.attachBrowserEvent("click", pressed);
  const words = control.getDomRef()?.lastChild?.firstChild as Text;
  getSelection()?.setBaseAndExtent(words, 0, words, 4);
  control.setProperty("text", "b");
  draw();
  expect(String(getSelection())).toBe("some");
  getSelection()?.removeAllRanges();
  words.parentElement?.click();
  expect(pressed).toHaveBeenCalledTimes(1);
});
