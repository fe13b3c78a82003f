/*
 * Builds views and fragments from code, XML and JSON and checks what becomes of ids, handlers,
 * bindings and embedded HTML. `xmlView` names its view "v", so its content has ids such as "v--a".
 * Files must be registered with `provide` before a view or fragment that names them is created.
 * Tests about the page put the view there with `show` and call `draw` after later changes; the
 * others look at the control tree alone.
 */
import Button from "vek/m/Button";
import Text from "vek/m/Text";
import type VBox from "vek/m/VBox";
import CacheManager from "vek/ui/core/cache/CacheManager";
import Controller from "vek/ui/core/mvc/Controller";
import type View from "vek/ui/core/mvc/View";
import StashedControlSupport from "vek/ui/core/StashedControlSupport";
import JSONModel from "vek/ui/model/json/JSONModel";
import xml from "vek.util.xml";
import { expect, onTestFinished, test, vi } from "vitest";
import { draw, own, show } from "../../../../show";
import { fragmentXml, logged, provide, viewXml, xmlView } from "./fixtures";

const core = vek.ui.getCore();
const node = (id: string) => document.getElementById(id) as HTMLElement;
const texts = (box?: VBox) => box?.getItems().map((item) => (item as Button).getText());
const button = (view: View, id: string) => view.byId(id) as Button;

test("a view in code runs its controller's hooks in order, and controllers share no state", () => {
  const calls: string[] = [];
  const hooks = ["onInit", "onBeforeRendering", "onAfterRendering", "onExit"];
  // Each hook records its own name, so comparing the calls with the list checks the order and that
  // each ran once.
  vek.ui.controller("mvc.Code", {
    seen: [],
    ...Object.fromEntries(hooks.map((hook) => [hook, () => calls.push(hook)])),
  });
  vek.ui.jsview("mvc.Code", {
    getControllerName: () => "mvc.Code",
    createContent() {
      return new Button(this.createId("ok"), { text: this.getViewData() });
    },
  });
  const view = show(vek.ui.view({ id: "code", viewName: "mvc.Code", type: "JS", viewData: "Hello" }));
  expect(node("code--ok").textContent).toBe("Hello");
  expect(view.getController<{ seen: [] }>()?.seen).not.toBe(Reflect.get(vek.ui.controller("mvc.Code"), "seen"));
  // `onExit` runs on destruction, so the view has to go before the calls are compared.
  view.destroy();
  expect(calls).toEqual(hooks);
  const Picking = Controller.extend("mvc.Picking", { picked: [] as string[] });
  // The definition holds a single array literal. If instances used it directly, the second
  // controller would see "first".
  new Picking().picked.push("first");
  expect(new Picking().picked).toEqual([]);
});

test("attributes become properties, bindings, ids, handlers and custom data", () => {
  // Listening starts before the view is built, because the messages come up while its attributes
  // are read.
  const warnings = logged("warning");
  const onPress = vi.fn();
  const controller = Object.assign(new Controller(), { onPress, shout: (text: string) => text.toUpperCase() });
  // Width is given both as a setting and as an attribute, and the setting wins with "5px". Height
  // is given as an attribute alone and so stays "7px".
  const view = xmlView(
    `<Button id="a" class="wide" text="\\{x\\}" enabled="false" tooltip="{/tip}" ariaDescribedBy="b, c" data:row="7" press="gone"/>
     <VBox id="box" items="{/rows}"><Button text="{path: 'name', formatter: '.shout'}" press=".onPress"/></VBox>
     <Button id="b" binding="{/rows/1}" text="{name}" txt="x" type="Big"/>`,
    { controller, width: "5px", models: new JSONModel({ tip: "Tip", rows: [{ name: "x" }, { name: "y" }] }) },
    'width="9px" height="7px"',
  );
  const a = button(view, "a");
  expect([a.getText(), a.getEnabled(), a.getTooltip(), a.data("row")]).toEqual(["{x}", false, "Tip", "7"]);
  // Both names in the list get the view's prefix, even "c", which belongs to no control here.
  expect([a.hasStyleClass("wide"), a.getAriaDescribedBy()]).toEqual([true, ["v--b", "v--c"]]);
  expect([view.getWidth(), view.getHeight(), button(view, "b").getText()]).toEqual(["5px", "7px", "y"]);
  expect(texts(view.byId("box"))).toEqual(["X", "Y"]);
  ((view.byId("box") as VBox).getItems()[1] as Button).firePress();
  // The handler must run with the controller as `this`, also for a button cloned from the list's
  // template.
  expect(onPress.mock.contexts).toEqual([controller]);
  // The greedy pattern drops all up to the last colon and space, leaving the message without its
  // location.
  expect(warnings.map((text) => text.replace(/.*: /, ""))).toEqual([
    'event handler function "gone" is not a function or does not exist in the controller.',
    "unknown setting 'txt' for class vek.m.Button",
    'type="Big" is no vek.m.ButtonType',
  ]);
});

test.each([
  ["<VBox>word</VBox>", "a surrounding html tag is needed: word"],
  ["<VBox><![CDATA[word]]></VBox>", "a surrounding html tag is needed: word"],
  ["<Button><Button/></Button>", "without default aggregation defined for control vek.m.Button"],
  ["<VBox>", "is faulty in line"],
  ['<Button xmlns=""/>', "<Button> has no namespace"],
])("%s is refused, and leaves no id taken", (faulty, message) => {
  // Two good buttons stand before the faulty part, so a failure after they were created has ids to
  // give back. Leftovers would still be found in the core under "v", "v--a" or "v--b".
  expect(() => xmlView(`<Button id="a"/><VBox><Button id="b"/>${faulty}</VBox>`)).toThrow(message);
  expect(["v", "v--a", "v--b"].filter((id) => core.byId(id))).toEqual([]);
});

test("HTML is written with full ids, escaped text and no end tags for void elements", () => {
  // A literal end tag inside the style text would close the element early, so its "<" is written
  // as the CSS escape "\\3c ". The ">" stays as it is, since selectors need it.
  show(xmlView('<h:p id="p" title="&quot;">a&lt;b<h:br/><![CDATA[<i>]]></h:p><h:style>p > q {}&lt;/style></h:style>'));
  expect([node("v--p").title, node("v--p").innerHTML]).toEqual(['"', "a&lt;b<br>&lt;i&gt;"]);
  expect(node("v").lastChild?.textContent).toBe("p > q {}\\3c /style>");
});

test("drawing anew keeps the HTML's nodes and state, in nested views too", () => {
  provide({ "mvc/Inner.view.xml": viewXml('<h:input id="field"/><Button id="b"/>') });
  // The pane is 9px high around 99px of content, so that it can scroll and has a position to lose.
  const view = show(
    xmlView(`<h:div id="pane" style="height:9px;overflow:auto"><h:p style="height:99px"/><Button id="a" text="A"/></h:div>
      <mvc:XMLView id="inner" viewName="mvc.Inner"/>
      <VBox><h:div><h:input id="field"/><Button id="c" visible="false"/></h:div></VBox>`),
  );
  // These are nodes of HTML and of views, which must be the same objects after each drawing. The
  // buttons between them are drawn anew.
  const kept = ["v", "v--pane", "v--field", "v--inner--field"].map(node);
  node("v--pane").scrollTop = 20;
  node("v--field").focus({ preventScroll: true });
  // The first drawing starts from the view itself, the second from the UI area above it. The
  // second must also keep the height that the first one set.
  for (const redraw of [() => view.setHeight("50px"), () => view.getUIArea()?.invalidate()]) {
    const before = node("v--a");
    button(view, "c").setVisible(true);
    redraw();
    draw();
    expect(node("v--a")).not.toBe(before);
    expect(kept.every((each) => each === node(each.id) && each.checkVisibility())).toBe(true);
    // New button markup has to land in its old place within the kept HTML: "a" behind the
    // paragraph, "c" and the inner "b" behind their input fields.
    expect(["v--a", "v--c", "v--inner--b"].map((id) => node(id).previousElementSibling?.localName)).toEqual([
      "p",
      "input",
      "input",
    ]);
    // Placeholders and the area where nodes wait during a drawing must both be empty again.
    expect(document.querySelectorAll("[id^=vek-ui-dummy-], #vek-ui-preserve > *")).toHaveLength(0);
    expect([node("v").style.height, document.activeElement?.id]).toEqual(["50px", "v--field"]);
    expect(node("v--pane").scrollTop).toBe(20);
  }
});

test("content that is added to or taken from an XML view shows", () => {
  const view = show(xmlView('<Button id="a" text="A"/><Button id="b" text="B"/><Button id="c" text="C"/>'));
  button(view, "a").destroy();
  // Once removed, the button no longer goes with the view, so `own` takes over its cleanup.
  view.removeContent(own(button(view, "b")));
  view.addContent(new Button({ text: "D" }));
  draw();
  expect(node("v").textContent).toBe("CD");
});

test("HTML within a list's template is cloned for each row", () => {
  const models = new JSONModel([{ name: "x" }, { name: "y" }]);
  show(xmlView('<VBox items="{/}"><h:p id="p">-<Button id="b" text="{name}"/></h:p></VBox>', { models }));
  // The HTML sits inside the template, so each row needs a copy of the paragraph with its own
  // button: "-x" and "-y".
  expect(node("v").textContent).toBe("-x-y");
});

test("fragments take the view's ids and controller, or a prefix of their own, and their faults name their file", () => {
  const warnings = logged("warning");
  // The unknown attribute `txt` is there to cause a warning wherever the fragment is used.
  provide({ "mvc/Pair.fragment.xml": fragmentXml('<Button id="a" press="onPress" txt=""/><h:hr/>') });
  const controller = { onPress: vi.fn() };
  const fragment = (id = "") => `<core:Fragment ${id} type="XML" fragmentName="mvc.Pair"/>`;
  // The same fragment is used twice in one view. Its button becomes "v--a" without an id on the
  // fragment and "v--two--a" with one, so the two don't collide.
  const view = xmlView(`${fragment()}<VBox>${fragment('id="two"')}</VBox>`, { controller });
  const [alone] = vek.ui.xmlfragment<Button[]>("mvc.Pair", controller).map(own);
  for (const each of [button(view, "a"), button(view, "two--a"), alone]) each.firePress();
  // Three buttons were pressed, one handler call each. The view's content counts 3 as well: the
  // fragment's button, its rule and the VBox.
  expect([controller.onPress.mock.calls.length, alone.getId(), view.getContent().length]).toEqual([3, "a", 3]);
  expect(warnings.filter((text) => !text.includes("(mvc/Pair.fragment.xml)"))).toEqual([]);
  expect(warnings).toHaveLength(3);
});

test("a stashed control is created when it is asked for, in clones too", () => {
  const view = xmlView('<VBox id="box"><Button text="A"/><Button id="b" text="B" stashed="true"/></VBox>');
  const box = view.byId("box") as VBox;
  // The copy is made while "b" is still stashed, so it must carry a stashed control of its own.
  const copy = own(box.clone("copy"));
  expect(texts(box)).toEqual(["A"]);
  // Unstashing in the copy first shows that the two are independent: the copy's button gets the id
  // "v--b-copy", the original's keeps "v--b".
  for (const parent of [copy, box]) StashedControlSupport.getStashedControls(parent.getId())[0].setStashed(false);
  expect([texts(box), copy.getItems()[1].getId()]).toEqual([["A", "B"], "v--b-copy"]);
  expect(StashedControlSupport.getStashedControls("v--box")).toEqual([]);
});

test("an asynchronous view fills in after it has been drawn, and tells of failure", async () => {
  // The controller is given as source text, to be loaded by its name together with the view.
  provide({
    "mvc/Late.view.xml": viewXml("<h:b>late</h:b>", 'controllerName="mvc.Late" height="7px"'),
    "mvc/Late.controller.js": 'vek.ui.core.mvc.Controller.extend("mvc.Late", { onInit() { this.started = true; } });',
  });
  const view = show(vek.ui.xmlview({ id: "late", viewName: "mvc.Late", async: true }));
  expect((await view.loaded()).getController()).toMatchObject({ started: true });
  // Loading has filled the view, but the page still shows the earlier drawing, so another one is
  // needed.
  draw();
  expect([node("late").textContent, node("late").style.height]).toEqual(["late", "7px"]);

  logged("error");
  await expect(xmlView("<VBox>word</VBox>", { async: true }).loaded()).rejects.toThrow("Cannot add text nodes");
  const gone = vek.ui.xmlview({ viewName: "mvc.Late", async: true });
  // Destroyed while loading, the view must reject its promise, or whoever awaits it would wait
  // forever.
  gone.destroy();
  await expect(gone.loaded()).rejects.toThrow("destroyed");
});

test("the cache spares the preprocessors, and a failing cache is a miss", async () => {
  provide({ "mvc/Cached.view.xml": viewXml('<Button id="a"/>') });
  onTestFinished(() => CacheManager.reset());
  // The text is copied from the element's id. That it reads "c--a" shows that ids already have
  // their prefix when the preprocessor runs.
  const preprocessor = vi.fn((root: Element, _info: unknown, { data }: { data: object }) => {
    root.firstElementChild?.setAttribute("text", root.firstElementChild.id);
    Object.assign(data, { runs: 1 });
    return root;
  });
  // The cache and the preprocessor are given the same `data` object. On a hit the preprocessor
  // doesn't run, so `runs: 1` can come from the cache alone.
  const load = async (key: string) => {
    const data = {};
    const cache = { keys: [Promise.resolve(key)], additionalData: data };
    const preprocessors = { viewxml: { preprocessor, data } };
    const view = own(vek.ui.xmlview({ id: "c", viewName: "mvc.Cached", async: true, cache, preprocessors }));
    expect([button(await view.loaded(), "a").getText(), data]).toEqual(["c--a", { runs: 1 }]);
    // Each load uses the id "c" again, so the former view must be gone first.
    view.destroy();
    return preprocessor.mock.calls.length;
  };
  // "one" misses and runs the preprocessor, "one" again hits and leaves the count at 1, and "two"
  // is a new key that raises it to 2.
  expect([await load("one"), await load("one"), await load("two")]).toEqual([1, 1, 2]);
  vi.spyOn(CacheManager, "get").mockRejectedValue(new Error("broken"));
  // The rejected lookup is no error for the view: the preprocessor runs a third time and the
  // result is the same.
  expect(await load("one")).toBe(3);
  logged("error");
  await expect(load("")).rejects.toThrow("Provided cache keys may not be empty or undefined.");
});

test("a JSON view prefixes ids and finds handlers", () => {
  const controller = { onPress: vi.fn() };
  // The label stands before the button it refers to, so the prefix must be added without the
  // button existing yet.
  const items = [
    { Type: "vek.m.Label", id: "l", labelFor: "a" },
    { Type: "vek.m.Button", id: "a", press: "onPress" },
  ];
  const viewContent = { content: [{ Type: "vek.m.VBox", items }] };
  for (const id of ["j", "k"]) {
    const view = own(vek.ui.jsonview({ id, viewContent, controller }));
    button(view, "a").firePress();
    expect(view.byId("l")?.getAssociation("labelFor")).toBe(`${id}--a`);
  }
  expect(controller.onPress).toHaveBeenCalledTimes(2);
  // "null" is valid JSON but describes no view, so it is refused just like text that can't be
  // parsed.
  expect(() => vek.ui.jsonview({ viewContent: "null" })).toThrow("error when parsing viewContent: null");
  expect(() => vek.ui.jsonview({ viewContent: 1 })).toThrow("but is a number");
});

test("ill-formed XML carries its error", () => {
  expect(xml.parseXML("<a/>").parseError).toEqual({ errorCode: 0 });
  // The wrong end tag is on the second line. Browsers word this error differently, so the pattern
  // asks just for "tag" and one of the two names at the end.
  expect(xml.parseXML("<a>\n<b></a>").parseError).toMatchObject({
    errorCode: -1,
    line: 2,
    type: "error",
    reason: expect.stringMatching(/ tag.* [ab]$/),
  });
});

test("of two controls for one place the last stays, and the first leaves no id behind", () => {
  // The footer holds one control, so the second replaces the first, which has to be destroyed to
  // free its id.
  const view = xmlView('<Page id="page"><footer><Bar id="first"/><Bar id="last"/></footer></Page>');
  expect([view.byId("first"), view.byId("last")?.getParent()]).toEqual([undefined, view.byId("page")]);
});

test.each([true, false])("an XML view follows a new order of its content (drawn before: %s)", (isDrawn) => {
  const viewContent = `<mvc:View xmlns:mvc="vek.ui.core.mvc" xmlns="vek.m" xmlns:html="http://www.w3.org/1999/xhtml">
    <Text text="A"/><html:p>-</html:p><Text text="B"/><Text text="C"/></mvc:View>`;
  const view = vek.ui.xmlview({ viewContent });
  if (isDrawn) show(view);
  // The HTML paragraph is not counted in the content, so index 2 is "C". The controls become C, A,
  // B and then C, A, N, B, while the paragraph keeps its place behind the first one.
  view.insertContent(view.getContent()[2], 0).insertContent(new Text({ text: "N" }), 2);
  if (isDrawn) draw();
  else show(view);
  expect(view.$().text().replace(/\s/g, "")).toBe("C-ANB");
});
