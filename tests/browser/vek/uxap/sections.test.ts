import Input from "vek/m/Input";
import type SimpleForm from "vek/ui/layout/form/SimpleForm";
import type GridData from "vek/ui/layout/GridData";
import JSONModel from "vek/ui/model/json/JSONModel";
import BlockBase from "vek/uxap/BlockBase";
import ObjectPageComponentContainer from "vek/uxap/component/ObjectPageComponentContainer";
import ModelMapping from "vek/uxap/ModelMapping";
import type ObjectPageLayout from "vek/uxap/ObjectPageLayout";
import designtime from "vek/uxap/ObjectPageSection.designtime";
import ObjectPageSubSection from "vek/uxap/ObjectPageSubSection";
import log from "vek.util.log";
import { expect, onTestFinished, test, vi } from "vitest";
import { draw, own, show } from "../../show";
import { anchorsOf, Block, box, pageOf, section } from "./pages";

test("what is folded away can be shown, even in the first section, and stays so through a drawing", () => {
  const block = box();
  const first = section("A", { title: "A1", blocks: box() }, { title: "A2", importance: "Low", blocks: block });
  const page = show(pageOf([first, section("B")], { showOnlyHighImportance: true }));
  const button = first._getShowHideAllButton();
  const state = () => [block.getDomRef()?.checkVisibility(), button.getDomRef()?.textContent];
  expect(state()).toEqual([false, "Show all"]);
  button.firePress();
  page.rerender();
  expect(state()).toEqual([true, "Hide all"]);
  button.firePress();
  expect(state()).toEqual([false, "Show all"]);
  page.scrollToSection(first.getSubSections()[1].getId(), 0);
  expect(state()).toEqual([true, "Hide all"]);
});

test.each([
  [["auto"], "12"],
  [["auto", "auto"], "8 4"],
  [["auto", "auto", "auto", "auto"], "4 4 4 |12"],
  [["auto", "2", "4", "1"], "4 8 |12 |4"],
])("blocks of the column layouts %j get the spans %s", (layouts, spans) => {
  const blocks = layouts.map((columnLayout) => new Block({ columnLayout }));
  show(new ObjectPageSubSection({ blocks: [box().setVisible(false), ...blocks] }));
  const data = blocks.map((block) => block.getLayoutData() as GridData);
  expect(data.map((one) => `${one.getLinebreakL() ? "|" : ""}${one.getSpanL()}`).join(" ")).toBe(spans);
});

test("See more switches the views and shows further blocks; a broken block takes none along", () => {
  const error = vi.spyOn(log, "error").mockImplementation(() => log as never);
  const [block, more] = [new Block(), new Block()];
  const subSection = show(new ObjectPageSubSection({ blocks: [new BlockBase(), block], moreBlocks: more }));
  const view = block.getSelectedView();
  const heights = () => [block, more].map((one) => one.getDomRef()?.offsetHeight);
  expect(heights()).toEqual([400, undefined]);
  expect(error.mock.calls[0][0]).toContain("no view defined for block vek.uxap.BlockBase for mode Collapsed");
  subSection._getSeeMoreButton().firePress();
  expect([...heights(), subSection._getSeeMoreButton().getText()]).toEqual([600, 600, "See less"]);
  subSection._getSeeMoreButton().firePress();
  expect([...heights(), block.getSelectedView()]).toEqual([400, undefined, view]);
});

test("a mapping follows the page's model and context", () => {
  const block = new Block({ mappings: new ModelMapping({ externalModelName: "order", externalPath: "buyer" }) });
  const page = show(pageOf([section("A", { blocks: block })]).bindElement("order>/0"));
  const shown = () => {
    draw();
    return block.getDomRef()?.textContent;
  };
  const orders = (...names: string[]) => new JSONModel(names.map((name) => ({ buyer: { name } })));
  page.setModel(orders("Ines", "Rui"), "order");
  expect(shown()).toBe("Ines");
  page.bindElement("order>/1");
  expect(shown()).toBe("Rui");
  page.setModel(orders("Ada", "Bo"), "order");
  expect(shown()).toBe("Bo");
  const model = page.getModel<JSONModel>("order") as JSONModel;
  page.unbindElement("order").setBindingContext(model.bindList("/").getContexts()[1], "order");
  model.setData([{ buyer: { name: "New" } }, ...model.getData()]);
  expect(shown()).toBe("Bo");
});

test("a form in a block gets the block's columns", () => {
  const viewContent =
    '<mvc:View xmlns:mvc="vek.ui.core.mvc" xmlns="vek.ui.layout.form"><SimpleForm/><Form/></mvc:View>';
  const FormBlock = BlockBase.extend("test.blocks.Form", { metadata: { views: { Collapsed: { viewContent } } } });
  const blocks: BlockBase[] = [new FormBlock(), new FormBlock({ formAdjustment: "OneColumn", columnLayout: "4" })];
  show(new ObjectPageSubSection({ blocks }));
  const forms = blocks.map((block) => block._getSelectedViewContent()?.getContent()[0] as SimpleForm);
  expect(forms.map((form) => `${form.getLayout()} ${form.getColumnsL()}`)).toEqual([
    "ResponsiveGridLayout 3",
    "ResponsiveGridLayout 1",
  ]);
  const form = blocks[0]._getSelectedViewContent()?.getContent()[1];
  expect(form?.getAggregation("layout").getColumnsL()).toBe(3);
});

test("a block that is given its mode waits for its tab like any other", () => {
  const blocks = [new Block({ mode: "Collapsed" }), new Block({ mode: "Collapsed" })];
  show(
    pageOf(
      blocks.map((block) => section("A", { blocks: block })),
      { useIconTabBar: true },
    ),
  );
  expect(blocks.map((block) => Boolean(block.getSelectedView()))).toEqual([true, false]);
});

test("a stashed lazy loader's content is created when its tab is chosen", () => {
  const tab = (id: string, stashed: boolean) =>
    `<ObjectPageSection id="${id}" title="${id}"><ObjectPageSubSection><ObjectPageLazyLoader id="${id}-loader"
      stashed="${stashed}"><m:Text id="${id}-text"/></ObjectPageLazyLoader></ObjectPageSubSection></ObjectPageSection>`;
  const viewContent = `<mvc:View xmlns:mvc="vek.ui.core.mvc" xmlns="vek.uxap" xmlns:m="vek.m">
    <ObjectPageLayout id="page" useIconTabBar="true" height="300px">${tab("a", false)}${tab("b", true)}</ObjectPageLayout></mvc:View>`;
  const view = show(vek.ui.xmlview({ viewContent }));
  const drawn = () => ["a-text", "b-text"].map((id) => Boolean(view.byId(id)?.getDomRef()));
  expect(drawn()).toEqual([true, false]);
  view.byId<ObjectPageLayout>("page")?.scrollToSection(view.createId("b"));
  draw();
  expect([...drawn(), view.byId("b-loader")]).toEqual([true, true, undefined]);
});

test.each(["JsonURL", "JsonModel"] as const)("the component builds a page from a configuration (%s)", async (mode) => {
  const press = vi.fn();
  vi.stubGlobal("orders", { press });
  onTestFinished(() => void vi.unstubAllGlobals());
  const data = {
    headerTitle: { Type: "vek.uxap.ObjectPageHeader", objectTitle: "Order 7", titleSelectorPress: "orders.press" },
    headerContent: [{ Type: "vek.m.Text", text: "Open" }],
    sections: ["A", "B"].map((title) => ({ title, subSections: [{ blocks: [{ Type: "vek.m.Text", text: title }] }] })),
  };
  const jsonConfigurationURL = URL.createObjectURL(new Blob([JSON.stringify(data)], { type: "application/json" }));
  const container = new ObjectPageComponentContainer({ mode, jsonConfigurationURL });
  if (mode === "JsonModel") container.setModel(new JSONModel(data), "objectPageLayoutMetadata");
  const page = show(container).getObjectPageLayoutInstance() as ObjectPageLayout;
  await expect.poll(() => page.getDomRef()?.textContent).toMatch(/Order 7.*Open/);
  const header = page.getHeaderTitle();
  container.setModel(new JSONModel({}), "other");
  expect([anchorsOf(page), page.getHeaderTitle() === header]).toEqual([["A", "B"], true]);
  header?.fireTitleSelectorPress();
  expect(press).toHaveBeenCalledOnce();
});

test.each([true, false])("a key user is asked before a section with a field goes that is required: %s", (required) => {
  const part = own(section("A", { blocks: new Input({ required }) }));
  expect(Boolean(designtime.actions.remove.getConfirmationText(part))).toBe(required);
});
