import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import type { ControlEvent } from "vek.util.events";
import getText from "../helpers/getText";

const KINDS = {
  Check: { role: "checkbox", class: "vekMLIBCheck", label: "LIST_ITEM_SELECT" },
  Radio: { role: "radio", class: "vekMLIBRadio", label: "LIST_ITEM_SELECT" },
  Delete: { role: "button", class: "vekMLIBIconDel", label: "LIST_ITEM_DELETE" },
  Detail: { role: "button", class: "vekMLIBIconDet", label: "LIST_ITEM_EDIT" },
  Navigation: { role: null, class: "vekMLIBImgNav", label: null },
};

export type MarkKind = keyof typeof KINDS;

interface RowMark extends Declared<typeof RowMark> {}

/** A sign at the edge of a row. It takes taps but never the focus: the row has a key for each of them. */
const RowMark = defineClass("vek.m.list.RowMark").extends(
  Control,
  {
    library: "vek.m",
    properties: { kind: { type: "string" }, selected: { type: "boolean", defaultValue: false } },
    events: { press: {} },
  },
  {
    renderer(output: RenderManager, mark: RowMark): void {
      const { role, class: name, label } = KINDS[mark.getKind() as MarkKind];
      const row = mark.getParent()?.getId() ?? null;
      const isBox = role === "checkbox" || role === "radio";
      output.element("span", {
        root: mark,
        class: ["vekMLIBMark", name],
        role,
        "aria-hidden": role ? null : true,
        "aria-label": label && getText(label),
        // Every row has one, so the row's text tells them apart. As the name of a button it would be read with the row once
        // more, whose own name ends with that of the button.
        "aria-labelledby": isBox ? row : null,
        "aria-describedby": role === "button" ? row : null,
        "aria-checked": isBox ? mark.getSelected() : null,
        title: role === "button" && getText(label as string),
      });
    },

    setSelected<This>(this: This, selected?: boolean | null): This {
      const mark = (this as RowMark).setProperty("selected", selected, true);
      const node = mark.bOutput ? mark.getDomRef() : null;
      if (node?.hasAttribute("aria-checked")) node.ariaChecked = String(mark.getSelected());
      return this;
    },

    ontouchstart(event: ControlEvent): void {
      if (this.hasListeners("press")) event.setMarked();
    },

    ontap(event: ControlEvent): void {
      this.ontouchstart(event);
      this.firePress();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.list.RowMark": RowMark;
  }
}

export default RowMark;
