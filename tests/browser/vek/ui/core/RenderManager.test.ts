import type { Class } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import InvisibleText from "vek/ui/core/InvisibleText";
import LabelEnablement from "vek/ui/core/LabelEnablement";
import Renderer from "vek/ui/core/Renderer";
import RenderManager from "vek/ui/core/RenderManager";
import { expect, test } from "vitest";
import { own } from "../../../show";
import { Field } from "./sampleControls";

function written(write: (output: RenderManager) => unknown): HTMLElement {
  const output = new RenderManager();
  const holder = document.createElement("div");
  write(output);
  output.flush(holder);
  return holder.firstElementChild as HTMLElement;
}

const attributesOf = (node: Element) =>
  Object.fromEntries([...node.attributes].map(({ name, value }) => [name, value]));

test("no value can break out of its attribute or its element", () => {
  const evil = `"><img src=x>&amp;`;
  const field = own(new Field("evil")).addStyleClass('a"b').data("note", evil, true).data("bad key", "x", true);
  const node = written((output) =>
    output.element("p", { root: field, title: evil, class: [false, ["c"]], style: { color: evil, width: "" } }, evil),
  );
  expect(node.children).toHaveLength(0);
  expect(node.textContent).toBe(evil);
  expect(attributesOf(node)).toEqual({
    id: "evil",
    "data-vek-ui": "evil",
    "data-note": evil,
    title: evil,
    class: 'a"b c',
    style: `color: ${evil};`,
  });
});

test("false leaves an attribute out, unless it is an ARIA state", () => {
  const node = written((output) =>
    output.element("input", { disabled: false, tabindex: 0, alt: null, "aria-busy": false }),
  );
  expect(attributesOf(node)).toEqual({ tabindex: "0", "aria-busy": "false" });
});

test("the ARIA state follows from properties and labels, then from the renderer, then from the parent", () => {
  const Label: Class = Control.extend("test.core.Label", {
    metadata: { properties: { required: "boolean" }, associations: { labelFor: { multiple: false } } },
  });
  LabelEnablement.enrich(Label.prototype);
  const field = own(new Field({ enabled: false, visible: false, ariaLabelledBy: ["other", "listed"] }));
  own(new Label("listed", { labelFor: field }));
  const label = own(new Label("pointing", { required: true })).setAlternativeLabelFor(field);
  const state = () =>
    attributesOf(
      written((output) =>
        output
          .write("<p")
          .writeAccessibilityState(field, { role: "note", hidden: null, labelledby: { value: "own", append: true } })
          .write(">"),
      ),
    );
  const common = { role: "note", "aria-disabled": "true" };
  expect(state()).toEqual({ ...common, "aria-required": "true", "aria-labelledby": "pointing other listed own" });

  label.destroy();
  const parent = own(new Field()).addDependent(field);
  parent.enhanceAccessibilityState = (_child, entries) => Object.assign(entries, { level: 2 });
  expect(state()).toEqual({ ...common, "aria-labelledby": "other listed own", "aria-level": "2" });
});

test("an icon is a labelled glyph, an image or, if unknown, nothing", () => {
  const icon = (...args: Parameters<RenderManager["writeIcon"]>) => written((output) => output.writeIcon(...args));
  expect(attributesOf(icon("vek-icon://bolt", "mine"))).toMatchObject({
    class: "mine vekUiIcon",
    "aria-label": "bolt",
  });
  const labelled = icon("vek-icon://bolt", [], { id: "i", "aria-labelledby": "x", alt: "<more>" });
  expect([labelled.getAttribute("aria-labelledby"), labelled.querySelector("#i-label")?.textContent]).toEqual([
    "x i-label",
    "<more>",
  ]);
  expect(attributesOf(icon("data:,", null, { id: "p" }))).toEqual({
    id: "p",
    role: "presentation",
    alt: "",
    src: "data:,",
  });
  expect(icon("vek-icon://other/unknown")).toBeNull();
});

test("renderers inherit from the parent class's, or from the one they name", () => {
  const Base = Control.extend("test.core.Base", {
    renderer: {
      tag: "i",
      render(this: { tag: string }, output: RenderManager) {
        output.element(this.tag);
      },
    },
  });
  const Derived = Base.extend("test.core.Derived", { renderer: { tag: "b" } });
  expect(new RenderManager().getHTML(own(new Derived()))).toBe("<b></b>");
  expect(Base.extend("test.core.Bare", { renderer: null }).getMetadata().getRenderer()).toBeUndefined();

  const base = Renderer.extend("test.core.NamedRenderer", { name: (): string => "base" });
  const derived = Renderer.extend(base);
  base.name = () => "changed";
  expect([derived.name(), derived._super]).toEqual(["changed", vek.util.getObject("test.core.NamedRenderer")]);
  const aligned = ["Begin", "End", "Left", "Right", "Initial"].map((align) => derived.getTextAlign(align, "RTL"));
  expect(aligned).toEqual(["right", "left", "left", "right", ""]);
});

test("an invisible text stands in the static area at once, and only once", () => {
  const text = own(new InvisibleText({ text: "a" }))
    .toStatic()
    .toStatic()
    .setVisible(false)
    .setText("<b>");
  const nodes = vek.ui.getCore().getStaticAreaRef().querySelectorAll(`[id="${text.getId()}"]`);
  expect([...nodes].map((node) => node.textContent)).toEqual(["<b>"]);
});
