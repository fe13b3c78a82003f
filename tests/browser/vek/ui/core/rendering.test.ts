/*
 * Draws small sample controls and checks when they are drawn, which nodes survive and how far an
 * error reaches. A change to a control just asks for a drawing: `draw` carries it out at once,
 * while `expect.poll` waits for the timer to do it. `logHooks` records the order of the hooks
 * around a drawing. A Box shows its title, then its content, so "Tc" is a title "T" around a field
 * "c".
 */
import Control from "vek/ui/core/Control";
import RenderLoop from "vek/ui/core/RenderLoop";
import RenderManager from "vek/ui/core/RenderManager";
import JSONModel from "vek/ui/model/json/JSONModel";
import { expect, onTestFinished, test, vi } from "vitest";
import { createHost, draw, own, show } from "../../../show";
import { Box, Field } from "./sampleControls";

const field = (text: string) => new Field({ text });
const textOf = (control: Control) => control.getDomRef()?.textContent;

/**
 * The returned array goes on filling: "<box" is added before a drawing and "box>" after it. It
 * must be created after the first `show`, or that drawing would be logged too.
 */
function logHooks(controls: Record<string, Control>): string[] {
  const log: string[] = [];
  for (const [name, control] of Object.entries(controls)) {
    control.addDelegate({
      onBeforeRendering: () => log.push(`<${name}`),
      onAfterRendering: () => log.push(`${name}>`),
    });
  }
  return log;
}

test("many changes make one drawing by the timer, parents around their children", async () => {
  const child = field("a");
  const box = show(new Box({ content: [child] }));
  const log = logHooks({ box, child });
  child.setText("b").setText("c");
  box.setTitle("T");
  await expect.poll(() => textOf(box)).toBe("Tc");
  // Three changes to two controls lead to one pair of entries each. The box is finished after its
  // child, so its hook can rely on the child's markup.
  expect(log).toEqual(["<box", "<child", "child>", "box>"]);
});

test("an invisible control keeps its place, also when it is drawn for the first time", () => {
  // The second field is hidden from the start, so its first drawing must leave something behind
  // that marks its place between the others.
  const [first, second] = [field("a"), field("b").setVisible(false)];
  const box = show(new Box({ content: [first, second, field("c")] }));
  first.setVisible(false);
  second.setVisible(true);
  draw();
  expect(textOf(box)).toBe("bc");
  // The field is hidden at this point, so what marks its place in the page has to go with it.
  first.destroy();
  expect(box.$().find(".vekUiHiddenPlaceholder")).toHaveLength(0);
});

test("focus, selection, style classes and browser handlers outlast a drawing, and nobody hears of a focus change", async () => {
  const child = field("a").addStyleClass("one two");
  const box = show(new Box({ content: [child] }));
  const heard = vi.fn();
  const clicked = vi.fn();
  child.addDelegate({ onvekfocusleave: heard, onfocusout: heard }).attachBrowserEvent("click", clicked).focus();
  (child.getFocusDomRef() as HTMLInputElement).setSelectionRange(1, 3);
  // "one" was added through the API and goes. "field" was not, so removing it has no effect and
  // the class remains after the drawing.
  child.removeStyleClass("one field");
  box.setTitle("T");
  draw();
  expect(document.activeElement).toBe(child.getFocusDomRef());
  expect(child.$("input").getSelectedText()).toBe("al");
  expect([...(child.getDomRef()?.classList ?? [])].sort()).toEqual(["field", "two"]);
  child.getDomRef()?.click();
  expect(clicked.mock.contexts).toEqual([child]);
  // Waits one timer turn, so that a focus event delivered late would still be caught.
  await new Promise((resolve) => setTimeout(resolve));
  expect(heard).not.toHaveBeenCalled();
});

test("rows that stay keep their nodes, whatever comes, goes or moves", () => {
  const model = new JSONModel({ rows: [] });
  const template = new Field({ text: "{id}" });
  // The key lets rows be recognised by their id when the whole array is replaced, which is what
  // allows their controls and nodes to stay.
  const box = show(
    new Box({ content: { path: "/rows", key: "id", template, templateShareable: false } }).setModel(model),
  );
  const nodes = () => new Map(box.getContent().map((row) => [textOf(row), row.getDomRef()]));
  // Each string is the next state of the list. The steps insert in front, swap, reorder with rows
  // coming and going, replace all rows at once and finally empty the list.
  for (const ids of ["abcde", "xabcde", "xaecdb", "bdceax", "dyzbax", "ay", "qyar", "ryqa", "mn", ""]) {
    const before = nodes();
    model.setProperty(
      "/rows",
      [...ids].map((id) => ({ id })),
    );
    draw();
    expect(textOf(box)).toBe(ids);
    // The rule behind the rows belongs to the box and must stay last, wherever rows are inserted.
    expect(box.getDomRef()?.lastElementChild?.tagName).toBe("HR");
    for (const [id, node] of nodes()) if (before.has(id)) expect(node, `${id} in ${ids}`).toBe(before.get(id));
  }
});

test("rows that all go leave nothing in the page, wherever somebody has put one, and what stands around them stays", () => {
  const List = Control.extend("test.core.List", {
    metadata: { aggregations: { items: { singularName: "item" } } },
    renderer: (output: RenderManager, list: Control) =>
      output.open("ul", { root: list }).renderRows(list, "items").close("ul"),
  });
  // Runs once with the rows alone in the list and once with a foreign rule beside them, which must
  // not be swept away with the rows.
  for (const around of [[], [document.createElement("hr")]]) {
    const list = show(new List({ items: ["a", "b", "c"].map(field) }));
    const root = list.getDomRef() as HTMLElement;
    const middle = root.children[1];
    // The middle row's node moves to another host and a foreign element takes its place, so
    // clearing the list's own element would miss it.
    middle.replaceWith(document.createElement("li"));
    createHost().append(middle);
    root.append(...around);
    // No drawing follows, so the nodes must be gone as soon as the call returns.
    list.destroyItems(true);
    expect(middle.isConnected).toBe(false);
    expect([...root.querySelectorAll("hr")]).toEqual(around);
  }
});

test("a row that moves keeps the focus; one that changes parents is in the page once", () => {
  const [a, b] = [field("a"), field("b")];
  const inner = new Box({ content: [a, b, field("c")] });
  const outer = show(new Box({ content: [inner] }));
  a.focus();
  // Adding a child that is already there moves it to the end: a, b, c become b, c, a. The focused
  // node must not lose its focus on the way.
  inner.addContent(a);
  draw();
  expect([textOf(outer), document.activeElement]).toEqual(["bca", a.getFocusDomRef()]);
  // The inner box keeps c and a, and b now stands behind it in the outer one, hence "cab".
  outer.addContent(b);
  draw();
  expect(textOf(outer)).toBe("cab");
});

test.each([1, 1000])("markup that was moved elsewhere goes with its control, also as one of %i", (count) => {
  const fields = Array.from({ length: count }, () => field("a"));
  const box = show(new Box({ content: fields }));
  const node = fields[0].getDomRef() as HTMLElement;
  // Outside the box the node is no longer removed along with the box's markup, so it has to be
  // found through its control.
  createHost().append(node);
  box.destroy();
  expect(node.isConnected).toBe(false);
});

test("changes to dependents and plain custom data draw nothing", () => {
  const box = show(new Box());
  const log = logHooks({ box });
  const dependent = field("a");
  // The dependent is a child without a place in the drawing, so its later change must not reach
  // the box.
  box.addDependent(dependent).data("key", 1).data("key", 2);
  dependent.setText("b");
  draw();
  expect(log).toEqual([]);
});

test("placeAt puts content in order and leaves the node's other content alone", () => {
  const host = createHost();
  host.textContent = "-";
  // Positions count the placed controls, not the host's text: "first" puts b behind the "-", and 1
  // puts c between b and a. "middle" is no known position and changes nothing. "only" drops the
  // other controls but leaves the text.
  const steps = [
    ["a", "last", "-a"],
    ["b", "first", "-ba"],
    ["c", 1, "-bca"],
    ["d", "middle", "-bca"],
    ["e", "only", "-e"],
  ] as const;
  for (const [text, position, shown] of steps) {
    own(field(text)).placeAt(host, position as "last");
    draw();
    expect(host.textContent).toBe(shown);
  }
  expect(() => own(field("x")).placeAt("nowhere")).toThrow("DOM element with ID 'nowhere' not found in page");
});

test("a UI area sees the Core's models and follows its id to a new node", () => {
  const core = vek.ui.getCore();
  core.setModel(new JSONModel({ text: "global" }), "sample");
  // The core is shared between tests, so its model is taken away again.
  onTestFinished(() => void core.setModel(null, "sample"));
  const first = show(new Field({ text: "{sample>/text}" }))
    .getUIArea()
    ?.getRootNode() as HTMLElement;
  // The new host takes over the id of the old node. Creating an area for it must bring the
  // existing content along, bound to the core's model.
  const second = Object.assign(createHost(), { id: first.id });
  first.remove();
  core.createUIArea(second);
  draw();
  expect(second.textContent).toBe("global");
});

test("neither a renderer that throws nor one that never settles blocks other drawing", async () => {
  const render = vi.fn((output: RenderManager, control: Control) => output.element("i", { root: control }));
  const faulty = show(new (Control.extend("test.core.Faulty", { renderer: render }))() as Control);
  const sound = show(field("a"));

  const reported = vi.spyOn(globalThis, "reportError").mockImplementation(() => {});
  // One drawing throws and later ones work again, so the same control can serve for the second
  // half of the test.
  render.mockImplementationOnce(() => {
    throw new Error("broken");
  });
  faulty.invalidate();
  sound.setText("b");
  draw();
  expect(reported).toHaveBeenCalledOnce();
  // The failed control has no node left, while the other one was drawn in the same run.
  expect([faulty.getDomRef(), textOf(sound)]).toEqual([null, "b"]);

  // Each drawing asks for the next one, so the loop has to give up at its limit, which the message
  // names plus 1.
  const restless = { onAfterRendering: () => faulty.invalidate() };
  faulty.addDelegate(restless).invalidate();
  expect(draw).toThrow(`re-started too many times (${RenderLoop.MAX_RENDERING_ITERATIONS + 1})`);
  // Must come before the next change, or the control would keep the loop going again.
  faulty.removeDelegate(restless);
  sound.setText("c");
  await expect.poll(() => textOf(sound)).toBe("c");
});

test("a UI area follows several changes of its content in one run", () => {
  const host = createHost();
  const [a, b, c, d] = [..."abcd"].map((text) => own(field(text)).placeAt(host));
  draw();
  const area = d.getUIArea();
  // Moving c and then b to the front makes the order b, c, a, d, and d is removed afterwards. A
  // single drawing has to bring the nodes in line with all of this.
  c.placeAt(host, "first");
  b.placeAt(host, "first");
  area?.removeContent(d);
  // Drawn anew before the area has let go of it.
  d.rerender();
  draw();
  expect([...host.children]).toEqual([b, c, a].map((control) => control.getDomRef()));
});

test("a control that leaves its invalidation to its parent is drawn when that is a UI area", () => {
  const child = show(field("a"));
  // The child no longer registers itself for drawing, so the UI area must notice on its behalf
  // that it is out of date.
  child.invalidate = () => child.getParent()?.invalidate();
  child.setText("b").invalidate();
  draw();
  expect(textOf(child)).toBe("b");
});

test("a hook that throws does not cost the other controls theirs", () => {
  const [faulty, sound] = [field("a"), field("b")];
  const box = show(new Box({ content: [faulty, sound] }));
  // Both controls share this mock, which throws on its first call alone. Two calls and one report
  // show that the second control still got its hook.
  const onAfterRendering = vi.fn().mockImplementationOnce(() => {
    throw new Error("broken");
  });
  for (const control of [faulty, sound]) control.addDelegate({ onAfterRendering });
  const reported = vi.spyOn(globalThis, "reportError").mockImplementation(() => {});
  box.rerender();
  expect([reported.mock.calls.length, onAfterRendering.mock.calls.length]).toEqual([1, 2]);
});

test("marked content waits in the preserve area while its parent is drawn anew", () => {
  const child = field("a");
  const box = show(new Box({ content: [child] }));
  const kept = child.getDomRef("text") as HTMLElement;
  // The mark keeps the node itself under the given key. After the drawing it must be the same
  // object, not a copy.
  RenderManager.markPreservableContent(child.$("text"), "owner:1");
  box.rerender();
  expect(RenderManager.findPreservedContent("owner:1").toArray()).toEqual([kept]);
  expect(RenderManager.isPreservedContent(kept)).toBe(true);
  // Nothing fetches the node back, so it is removed here and doesn't stay in the area for later
  // tests.
  kept.remove();
});

test("a text patched in place keeps its node", () => {
  const shown = show(field("a"));
  // Holds the text node rather than its element, since an element could stay while its text was
  // replaced.
  const node = shown.getDomRef("text")?.firstChild;
  // The value looks like markup but must arrive as plain characters, both in the node and in the
  // property.
  shown.setTextProperty("text", "<b>", "text");
  draw();
  expect([node?.isConnected, node?.textContent, shown.getText()]).toEqual([true, "<b>", "<b>"]);
});
