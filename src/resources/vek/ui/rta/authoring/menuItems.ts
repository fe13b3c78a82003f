/*
 * Builds the context menu as a list of entries, each with a handler and with checks for whether it
 * is shown and whether it can be used. The checks are functions over the overlay in question and
 * read the selection when called, so one list stays right while the selection changes. Handlers
 * pass the work to the workbench or its plugins, mostly for the element on which the menu was
 * opened. Simple forms and smart forms have separate entries with the same texts, because
 * different rules hold for them.
 */
import type Element from "vek/ui/core/Element";
import type { ContextMenuItem } from "vek/ui/dt/ContextMenuControl";
import type ElementOverlay from "vek/ui/dt/ElementOverlay";
import ElementUtil from "vek/ui/dt/ElementUtil";
import FlexUtils from "vek/ui/fl/Utils";
import type FormElement from "vek/ui/layout/form/FormElement";
import getText from "../getText";
import Utils from "../Utils";
import simpleForms from "../util/simpleForms";
import type Workbench from "./Workbench";

/**
 * Counts for the rows as well as for the fields in them, see canGroup.
 */
const MOST_GROUPED_FIELDS = 3;

const elementOf = (overlay: ElementOverlay): Element => overlay.getElementInstance();
const rowOf = (overlay: ElementOverlay) => elementOf(overlay) as FormElement;
/**
 * Takes the class names first and gives back a check for overlays; one matching name is enough.
 */
const isOf =
  (...names: string[]) =>
  (overlay: ElementOverlay) =>
    names.some((name) => ElementUtil.isInstanceOf(elementOf(overlay), name));

const isSmartForm = isOf("vek.ui.comp.smartform.SmartForm");
const isSmartGroup = isOf("vek.ui.comp.smartform.Group");
const isSmartRow = isOf("vek.ui.comp.smartform.GroupElement");
const isPage = isOf("vek.uxap.ObjectPageLayout");
const isSection = isOf("vek.uxap.ObjectPageSection");
const hasSettings = isOf(
  "vek.ui.comp.smartfilterbar.SmartFilterBar",
  "vek.ui.comp.smarttable.SmartTable",
  "vek.ui.comp.smartform.SmartForm",
  "vek.uxap.ObjectPageLayout",
  "vek.uxap.ObjectPageSection",
  "vek.uxap.ObjectPageHeaderActionButton",
  "vek.uxap.ObjectPageHeader",
  "vek.ui.table.Column",
);
const isInSimpleForm = (overlay: ElementOverlay) => Boolean(simpleForms.formOf(elementOf(overlay)));

/** Whether a change can name what the element stands in. */
function hasStableHolder(overlay: ElementOverlay): boolean {
  // In a simple form the form itself is checked, not the direct parent. Elsewhere it is the
  // parent.
  const element = elementOf(overlay);
  return FlexUtils.checkControlId(simpleForms.formOf(element) ?? element.getParent());
}

function canGroup(rows: FormElement[]): boolean {
  // Two levels up from a row is what holds its group, so rows from different groups can be joined
  // as long as those groups stand in the same form.
  const forms = new Set(rows.map((row) => row.getParent()?.getParent()));
  const fields = rows.flatMap((row) => row.getFields());
  // Two rows with two fields and one make max(2, 3) = 3 and pass; two rows with two fields each
  // make 4 and do not. Counting rows too keeps out a large selection of empty ones.
  const isFew = Math.max(rows.length, fields.length) <= MOST_GROUPED_FIELDS;
  // An empty selection yields no form at all and so fails the size check.
  return isFew && forms.size === 1 && !rows.some(Utils.hasGroupElementUnBoundFields);
}

/** The entries of the context menu, in their order. */
export default function menuItems(bench: Workbench, showsSettings: () => boolean): ContextMenuItem[] {
  const { cutPaste, remove, rename, menu } = bench;
  // Asked anew on each call, as the selection changes between two openings of the menu.
  const selection = () => bench.designTime.getSelection();
  // Also true with nothing selected.
  const isSingle = () => selection().length < 2;
  const context = () => menu.getContextElement() as Element;
  // With several overlays selected, cut and paste work on the one whose element opened the menu.
  // That element has to be among the overlays given.
  const contextOverlay = (overlays: ElementOverlay[]) =>
    overlays.find((overlay) => elementOf(overlay) === context()) as ElementOverlay;
  const addElements = () => bench.addElements(context());
  const addGroup = () => bench.addGroup(context());

  return [
    {
      id: "CTX_RENAME_LABEL",
      text: getText("CTX_RENAME"),
      handler: ([overlay]) => rename.startEdit(overlay),
      available: (overlay) => rename.isRenameAvailable(overlay),
      enabled: (overlay) => isSingle() && rename.isRenameEnabled(overlay),
    },
    {
      id: "CTX_ADD_FORM_FIELD",
      text: getText("CTX_ADD_FIELD"),
      handler: addElements,
      available: (overlay) => isInSimpleForm(overlay) && simpleForms.captionOf(elementOf(overlay)),
      enabled: hasStableHolder,
    },
    {
      id: "CTX_ADD_FIELD",
      text: getText("CTX_ADD_FIELD"),
      handler: addElements,
      available: (overlay) => isSmartGroup(overlay) || isSmartRow(overlay),
      // A smart group takes the new field itself, so only a row needs its parent checked.
      enabled: (overlay) => isSingle() && (isSmartGroup(overlay) || hasStableHolder(overlay)),
    },
    {
      id: "CTX_ADD_FORM_GROUP",
      text: getText("CTX_ADD_GROUP"),
      handler: addGroup,
      // Rows are left out: a group is added from a group's title or from the form.
      available: (overlay) => isInSimpleForm(overlay) && !simpleForms.isRow(elementOf(overlay)),
      enabled: hasStableHolder,
    },
    {
      id: "CTX_ADD_GROUP",
      text: getText("CTX_ADD_GROUP"),
      handler: addGroup,
      available: (overlay) => isSmartGroup(overlay) || isSmartForm(overlay),
      // The form holds the new group itself, whereas for a group it is the parent that must be
      // named by the change.
      enabled: (overlay) => isSmartForm(overlay) || hasStableHolder(overlay),
    },
    {
      id: "CTX_ADD_SECTION",
      text: getText("CTX_ADD_SECTION"),
      handler: addElements,
      available: (overlay) => isSection(overlay) || isPage(overlay),
      // Adding a section means showing an invisible one again, so there has to be one. The page is
      // its own holder; a section depends on its parent.
      enabled: (overlay) =>
        Utils.hasObjectPageLayoutInvisibleSections(elementOf(overlay)) && (isPage(overlay) || hasStableHolder(overlay)),
    },
    {
      id: "CTX_REMOVE",
      text: getText("CTX_REMOVE"),
      handler: (overlays) => remove.removeElement(overlays),
      available: (overlay) => remove.isRemoveAvailable(overlay),
      enabled: (overlay) => remove.isRemoveEnabled(overlay),
    },
    {
      id: "CTX_CUT",
      text: getText("CTX_CUT"),
      handler: (overlays) => cutPaste.cut(contextOverlay(overlays)),
      available: (overlay) => overlay.isMovable(),
    },
    {
      id: "CTX_PASTE",
      text: getText("CTX_PASTE"),
      handler: (overlays) => cutPaste.paste(contextOverlay(overlays)),
      available: (overlay) => overlay.isMovable(),
      enabled: (overlay) => cutPaste.isElementPasteable(overlay),
    },
    {
      id: "CTX_GROUP_FIELDS",
      text: getText("CTX_GROUP_FIELDS"),
      handler: (overlays) => bench.groupFields(overlays.map(elementOf)),
      // The counterpart of ungrouping, which asks for a single row.
      available: () => !isSingle(),
      enabled: () => canGroup(selection().map(rowOf)),
    },
    {
      id: "CTX_UNGROUP_FIELDS",
      text: getText("CTX_UNGROUP_FIELDS"),
      handler: () => bench.ungroupFields(context()),
      // A row with one field has nothing to be split into.
      available: (overlay) => isSmartRow(overlay) && rowOf(overlay).getFields().length > 1 && isSingle(),
      enabled: (overlay) => !Utils.hasGroupElementUnBoundFields(rowOf(overlay)),
    },
    {
      id: "CTX_SETTINGS",
      text: "Settings",
      handler: () => bench.openSettings(context()),
      available: (overlay) => FlexUtils.isVendorLayer() && showsSettings() && hasSettings(overlay),
    },
  ];
}
