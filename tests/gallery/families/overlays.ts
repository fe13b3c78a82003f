/*
 * Shows a form under design-time overlays, once with a row selected and once with a row cut. Each
 * sample builds its own form, plugins and design time, so cutting in one leaves the other alone.
 * The starting state is applied later, when the overlays have synced.
 */
import Input from "vek/m/Input";
import Label from "vek/m/Label";
import type Element from "vek/ui/core/Element";
import InvisibleText from "vek/ui/core/InvisibleText";
import Title from "vek/ui/core/Title";
import DesignTime from "vek/ui/dt/DesignTime";
import type ElementOverlay from "vek/ui/dt/ElementOverlay";
import OverlayRegistry from "vek/ui/dt/OverlayRegistry";
import ContextMenu from "vek/ui/dt/plugin/ContextMenu";
import CutPaste from "vek/ui/dt/plugin/CutPaste";
import SimpleForm from "vek/ui/layout/form/SimpleForm";
import type { Sample } from "../page";

/**
 * Group title, then label, then value; the key order is the order in the form.
 */
const GROUPS = {
  Company: { Name: "Nordhavn Steel", "Supplier number": "S-10482", Country: "Denmark" },
  Contact: { "Contact person": "Freja Holm", Phone: "+45 55 01 23 45", Language: "English" },
};
const PARTS = ["vek.ui.layout.form.FormContainer", "vek.ui.layout.form.FormElement"];

function sample(title: string, prepare: (row: ElementOverlay, cutPaste: CutPaste) => void): Sample {
  // Yields a flat list of a title followed by label and input pairs. The sample's name goes into
  // each title to keep the two forms apart.
  const content = Object.entries(GROUPS).flatMap(([text, rows]) => [
    new Title({ text: `${text} (${title.toLowerCase()})`, level: "H3" }),
    ...Object.entries(rows).flatMap(([label, value]) => [new Label({ text: label }), new Input({ value })]),
  ]);
  const form = new SimpleForm({
    editable: true,
    columnsL: 2,
    columnsM: 2,
    content,
    ariaLabelledBy: new InvisibleText({ text: title }).toStatic(),
  });
  const cutPaste = new CutPaste({ movableTypes: PARTS });
  const menu = new ContextMenu();
  menu.addMenuItem({ id: "cut", text: "Cut", handler: ([overlay]) => cutPaste.cut(overlay) });
  menu.addMenuItem({
    id: "paste",
    text: "Paste",
    handler: ([overlay]) => cutPaste.paste(overlay),
    // Paste is offered only where the plugin accepts the target.
    enabled: (overlay) => cutPaste.isElementPasteable(overlay),
  });
  const designTime = new DesignTime({ rootElements: [form], plugins: [cutPaste, menu] });
  // Ties selection to movability, so an overlay that cannot be moved cannot be selected either.
  designTime.attachElementOverlayCreated((event) => {
    const overlay = event.getParameter("elementOverlay");
    overlay.setSelectable(overlay.isMovable());
  });
  // Runs once, so later syncs don't reset the row. Pending changes are applied first. Index 3 is
  // the second label, after a title, a label and an input, so its parent is the "Supplier number"
  // row.
  designTime.attachEventOnce("synced", () => {
    vek.ui.getCore().applyChanges();
    prepare(OverlayRegistry.getOverlay(content[3].getParent() as Element) as ElementOverlay, cutPaste);
  });
  return { title, layout: "edge", controls: [form] };
}

export default (): Sample[] => [
  sample("Selected", (row) => row.setSelected(true)),
  sample("Cut", (row, cutPaste) => cutPaste.cut(row)),
];
