import Text from "vek/m/Text";
import VBox from "vek/m/VBox";
import type { Settings } from "vek/ui/base/defineClass";
import BlockBase from "vek/uxap/BlockBase";
import ObjectPageHeader from "vek/uxap/ObjectPageHeader";
import ObjectPageLayout from "vek/uxap/ObjectPageLayout";
import ObjectPageSection from "vek/uxap/ObjectPageSection";
import ObjectPageSubSection from "vek/uxap/ObjectPageSubSection";

export const box = (height = 300) => new VBox({ height: `${height}px` });

export const section = (title: string, ...subSections: Settings<ObjectPageSubSection>[]) =>
  new ObjectPageSection({
    title,
    subSections: (subSections.length > 0 ? subSections : [{ blocks: box() }]).map(
      (one) => new ObjectPageSubSection(one),
    ),
  });

export const pageOf = (sections: ObjectPageSection[], settings?: Settings<ObjectPageLayout>) =>
  new ObjectPageLayout({
    height: "500px",
    headerTitle: settings && "headerTitle" in settings ? undefined : new ObjectPageHeader({ objectTitle: "Order 7" }),
    headerContent: box(100),
    sections,
    ...settings,
  });

export const wrapperOf = (page: ObjectPageLayout) => page.getDomRef("opwrapper") as HTMLElement;

/** How far the control lies under the upper edge of what scrolls. */
export const depthOf = (page: ObjectPageLayout, control: { getDomRef(): HTMLElement | null }) =>
  Math.round(
    (control.getDomRef()?.getBoundingClientRect().top ?? Number.NaN) - wrapperOf(page).getBoundingClientRect().top,
  ) + 0;

export const anchorsOf = (page: ObjectPageLayout) =>
  page._oABHelper
    ._getAnchorBar()
    ._getButtons()
    .map((button) => button.getText());

export const selectedIn = (page: ObjectPageLayout) =>
  page._oABHelper._getAnchorBar()._oSelect.getSelectedItem()?.getText();

vek.ui.jsview("test.blocks.Tall", {
  createContent: () => new VBox({ height: "400px", items: new Text({ text: "{Model>name}" }) }),
});
vek.ui.jsview("test.blocks.Taller", { createContent: () => box(600) });

export const Block = BlockBase.extend("test.blocks.Block", {
  metadata: {
    views: {
      Collapsed: { viewName: "test.blocks.Tall", type: "JS" },
      Expanded: { viewName: "test.blocks.Taller", type: "JS" },
    },
  },
}) as unknown as typeof BlockBase;
