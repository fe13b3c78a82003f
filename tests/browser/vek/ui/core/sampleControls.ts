import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";

export interface Field extends Declared<typeof Field> {}

/** A text with an input beside it. */
export const Field = defineClass("test.core.Field").extends(
  Control,
  {
    properties: {
      text: { type: "string" },
      enabled: { type: "boolean", defaultValue: true },
    },
    associations: { ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" } },
  },
  {
    renderer(output: RenderManager, field: Field): void {
      output.open("div", { root: field, class: "field" });
      output.element("span", { id: `${field.getId()}-text` }, field.getText());
      output.element("input", { id: `${field.getId()}-input`, value: "value" }).close("div");
    },

    getFocusDomRef(): HTMLElement | null {
      return this.getDomRef("input");
    },
  },
);

export interface Box extends Declared<typeof Box> {}

/** A title and, one below the other, its content. */
export const Box = defineClass("test.core.Box").extends(
  Control,
  {
    properties: { title: { type: "string" }, enabled: { type: "boolean", defaultValue: true } },
    aggregations: { content: { singularName: "content" } },
  },
  {
    bUseExtendedChangeDetection: true,

    renderer(output: RenderManager, box: Box): void {
      output.open("div", { root: box }).element("b", { id: `${box.getId()}-title` }, box.getTitle());
      output.renderRows(box, "content").element("hr").close("div");
    },
  },
);

declare global {
  interface VekTypes {
    "test.core.Field": Field;
    "test.core.Box": Box;
  }
}
