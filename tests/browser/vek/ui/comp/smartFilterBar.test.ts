/*
 * Browser tests that work a SmartFilterBar for orders as a user or an app would, then compare its
 * events, its fields and the orders that its filters find. The first tables call the range and
 * date helpers directly, without a bar. The rest go through `start`, which shows a bar, gives it a
 * model and returns once the bar has initialised. A test that changes metadata or holds a request
 * prepares the service first and passes it to `start`, so that the bar meets that state from its
 * beginning. Saved views live in the browser's storage under a random key per test and are removed
 * at its end.
 */
import DateRangeSelection from "vek/m/DateRangeSelection";
import findRefusedField from "vek/ui/comp/findRefusedField";
import describeProperty from "vek/ui/comp/metadata/describeProperty";
import dayRange from "vek/ui/comp/smartfilterbar/dayRange";
import ranges from "vek/ui/comp/smartfilterbar/ranges";
import SmartFilterBar, { type VariantContent } from "vek/ui/comp/smartfilterbar/SmartFilterBar";
import SelectionVariant from "vek/ui/generic/app/navigation/service/SelectionVariant";
import ODataUtils from "vek/ui/model/odata/ODataUtils";
import log from "vek.util.log";
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { startPurchasing } from "../../../../odata/purchasing";
import { loseNetwork } from "../../../loseNetwork";
import { draw, own, show } from "../../../show";

/**
 * `purchasing` can be passed in for two reasons: its metadata or requests may have to be prepared
 * before the bar sees them, and a second bar can share the model of a first. `settings` go to the
 * constructor of the bar, most often to give it a `persistencyKey`.
 */
async function start(settings = {}, purchasing = startPurchasing()) {
  const bar = show(new SmartFilterBar({ entityType: "Order", ...settings }));
  const events: string[] = [];
  // The listeners are attached before the model is set, so that `events` holds these four kinds in
  // the order they fire, from the first `initialise` on. Tests compare the whole array, so an
  // additional event fails them as well as an absent one.
  for (const id of ["initialise", "afterVariantLoad", "filterChange", "search"])
    bar.attachEvent(id, () => events.push(id));
  bar.setModel(purchasing.model);
  await expect.poll(() => events).toContain("initialise");
  draw();
  // This asks the service with the filters the bar would give now, whether or not a search has
  // been started. It therefore tells what the present conditions match, not what some list shows.
  // The first three characters of each order's ID are cut off to keep expectations short.
  const found = async () => {
    const { results } = await purchasing.read("/Orders", { filters: bar.getFilters() });
    return (results as { OrderID: string }[]).map(({ OrderID }) => OrderID.slice(3));
  };
  // The input is looked up anew on each call, because drawing may replace the element. Despite the
  // cast, the result is undefined when the bar has no such field.
  const field = (name: string) => bar.getDomRef(`filter-${name}`)?.querySelector("input") as HTMLInputElement;
  return { bar, events, found, field, purchasing };
}

/**
 * A name given as a string matches any button that contains it, without regard to case: "Standard"
 * also finds "Standard *", and "Save" also finds "Save as". The last match is clicked. Where that
 * could be the wrong button, tests ask for an exact name instead.
 */
const press = (name: string) => page.getByRole("button", { name }).last().click();

// Exclusions are joined by `and` and stand before the inclusions, which are joined by `or`: 5...9,
// !7 and >20 become "not 7, and either within 5 to 9 or above 20". An excluded interval turns into
// its two outer sides. A leading `=` takes the text literally, so `=a*` compares with an asterisk,
// while `Nord*l` splits into a start and an end. Two quotes stand for no value, which covers both
// the empty text and null.
test.each([
  ["Edm.Int32", ["5...9", "!7", ">20"], "(A ne 7 and ((A ge 5 and A le 9) or A gt 20))"],
  ["Edm.Decimal", ["!1.5...1,000"], "(A lt 1.5 or A gt 1000)"],
  ["Edm.String", ["Nord*l", "=a*"], "((startswith(A,Nord) and endswith(A,l)) or A eq a*)"],
  ["Edm.String", ["=!a", "!=b...c"], "(A ne b...c and A eq !a)"],
  ["Edm.String", ['""', "b"], "((A eq  or A eq null) or A eq b)"],
  ["Edm.String", ['!""'], "(A ne  and A ne null)"],
])("conditions on %s are typed, shown and sent", (type, typed, filter) => {
  const field = describeProperty({ name: "A", type });
  const list = typed.map((text) => ranges.parse(text, field));
  // No metadata is passed, so the text values stand in the filter without quotes. Decoding makes
  // the expected strings readable.
  expect(decodeURIComponent(ODataUtils._createFilterParams([ranges.toFilter(list, field)]) ?? "")).toBe(filter);
  // Formatting has to give back exactly what was typed, including the `=` that keeps `!a` and
  // `b...c` from being read as operators.
  expect(list.map((range) => ranges.format(range, field))).toEqual(typed);
});

// `hours` chooses the edge of the day that the bound must lie on. "Before" and "from" compare with
// its first moment, "until" and "after" with its last, or else "until Jan 5" would lose the day
// itself.
test.each([
  ["<Jan 5, 2027", "LT", 0],
  [">=Jan 5, 2027", "GE", 0],
  ["<=Jan 5, 2027", "LE", 24],
  [">Jan 5, 2027", "GT", 24],
])("where there is a time of day, %s means the whole day", (typed, Option, hours) => {
  const picker = own(new DateRangeSelection()).setProperty("value", typed);
  const range = dayRange.read(picker, describeProperty({ name: "A", type: "Edm.DateTime" }));
  // Hour 24 of January 5 is midnight of January 6 in local time, and one millisecond less gives
  // 23:59:59.999 of January 5. With hour 0, nothing is subtracted.
  const bound = new Date(2027, 0, 5, hours).getTime() - (hours ? 1 : 0);
  expect(range).toMatchObject({ Option, Low: new Date(bound).toISOString() });
});

// Neither reading is guessed. The error offers both forms, so that the user can type the one that
// was meant.
test("a number with a dash behind it may be negative, or where a range begins", () => {
  const field = describeProperty({ name: "A", type: "Edm.Int32" });
  expect(() => ranges.parse("100-", field)).toThrow('Enter "-100" or ">=100".');
});

// Numbers and dates are put in ascending order, since an interval whose lower bound is the larger
// one would match nothing. The ends of a text interval stay as typed.
test.each([
  ["Edm.Decimal", "1,000...9.5", "9.5...1,000"],
  ["Edm.DateTime", "Mar 2, 2027...Mar 1, 2027", "Mar 1, 2027...Mar 2, 2027"],
  ["Edm.String", "b...A", "b...A"],
])("a range on %s that is typed from its end is turned round: %s", (type, typed, shown) => {
  const field = describeProperty({ name: "A", type, "vek:display-format": "Date" });
  expect(ranges.format(ranges.parse(typed, field), field)).toBe(shown);
});

// At this width the fields have little room. An input's `scrollWidth` exceeds its `clientWidth`
// when part of its text is cut off, so the comparison proves that both dates fit.
test("both days of an interval can be read, also where the fields stand close", async () => {
  const { bar, field } = await start();
  (bar.getDomRef() as HTMLElement).style.width = "740px";
  await userEvent.fill(field("DeliveryDate"), "Sep 30, 2026 – Dec 31, 2026");
  await userEvent.tab();
  expect(field("DeliveryDate").scrollWidth).toBeLessThanOrEqual(field("DeliveryDate").clientWidth);
});

test("the selection fields filter the service's data; half-typed text counts, and nonsense stops the search", async () => {
  const { bar, events, found, field } = await start();
  expect([...bar.$().find(".vekMLabel")].map((label) => label.textContent)).toEqual([
    "Supplier",
    "Delivery date",
    "Plant",
  ]);

  // The text is neither confirmed with Enter nor left with Tab. Pressing Apply has to take it into
  // the conditions first, which is why `filterChange` comes before `search`.
  await userEvent.fill(field("SupplierID"), "S-1010...S-1050");
  await press("Apply");
  // The service may still be asked whether the text is a name.
  await expect.poll(() => events).toEqual(["initialise", "filterChange", "search"]);
  await userEvent.click(field("Plant"));
  await userEvent.keyboard("Ghent{Enter}{Enter}");
  await expect.poll(found).toEqual(["20391", "20452"]);
  // The supplier's interval carries the label of its field, while the plant, chosen from a list,
  // stands by its name alone.
  expect(bar.retrieveFiltersWithValuesAsText()).toBe("2 filters: Supplier S-1010...S-1050; Ghent");

  // Text that is no date makes `search` return false and marks the field, so the user isn't shown
  // results that leave the entry out.
  await userEvent.fill(field("DeliveryDate"), "soon");
  await userEvent.tab();
  expect(bar.search()).toBe(false);
  expect(field("DeliveryDate").getAttribute("aria-invalid")).toBe("true");
  // No record lacks it, so it holds up no save.
  expect(await findRefusedField(bar)).toBeUndefined();
});

// Each row types into a real field and reads the result from the bar's summary. Dates are accepted
// in a short form and shown in the longer one, a reversed interval is turned round, and `gent`
// finds the plant although its name is spelt Ghent.
test.each([
  ["DeliveryDate", "<Jan 5, 2027", "Delivery date <Jan 5, 2027"],
  ["DeliveryDate", ">=1/5/27", "Delivery date >=Jan 5, 2027"],
  ["DeliveryDate", "!Jan 5, 2027", "Delivery date !Jan 5, 2027"],
  ["DeliveryDate", "Jan 5, 2027...Jan 3, 2027", "Delivery date Jan 3, 2027...Jan 5, 2027"],
  ["SupplierID", '""', 'Supplier ""'],
  ["Plant", "gent", "Ghent"],
])("in the field %s, %s is typed as it is meant", async (name, typed, shown) => {
  const { bar, field } = await start();
  await userEvent.click(field(name));
  await userEvent.keyboard(typed);
  await userEvent.tab();
  // The summary is polled because a typed supplier may first have to be looked up at the service.
  await expect.poll(() => bar.retrieveFiltersWithValuesAsText()).toBe(`1 filter: ${shown}`);
  expect(field(name).getAttribute("aria-invalid")).toBeNull();
});

// The request for suppliers is held while the user goes on typing, so that the answer to the first
// name arrives when a second one is half written. The answer may turn only its own text into a
// token.
test("who types on while names are looked up keeps each text whole, and the refused one marked", async () => {
  const { bar, events, field, purchasing } = await start();
  const tokens = () => [...(bar.getDomRef("filter-SupplierID")?.querySelectorAll(".vekMToken") ?? [])].length;
  await userEvent.click(field("SupplierID"));
  await purchasing.service.hold("GET Suppliers");
  await userEvent.keyboard("Varga Tooling{Enter}Nob");
  await purchasing.service.release();
  // After the release, Varga Tooling is a token and its Enter has led to a search, while "Nob" is
  // still in the input, ready to be continued.
  await expect.poll(() => [tokens(), events.at(-1)]).toEqual([1, "search"]);
  expect(field("SupplierID").value).toBe("Nob");
  await userEvent.keyboard("ody{Enter}");
  // A refused text stays in the input with a tab character behind it, which parts it from what is
  // typed next. Thus "Okuda Electronics" is looked up by itself and not as "Nobody Okuda
  // Electronics".
  await expect.poll(() => field("SupplierID").value).toBe("Nobody\t");
  await userEvent.keyboard("Okuda Electronics{Enter}");
  await expect.poll(() => [tokens(), field("SupplierID").value.trim()]).toEqual([2, "Nobody"]);
  // Removing a token must not clear the error, since the refused "Nobody" is still in the input.
  await userEvent.click(bar.getDomRef("filter-SupplierID")?.querySelector(".vekMTokenIcon") as Element);
  expect([tokens(), field("SupplierID").getAttribute("aria-invalid")]).toEqual([1, "true"]);
});

// The search in the dialog takes Varga Tooling out of the list, yet the counter goes from 1 to 2
// when Okuda Electronics is added. A selection kept only in the visible rows would have lost the
// first supplier.
test("values are chosen in a dialog, and stay chosen while a search hides them", async () => {
  const { bar, found } = await start();
  await userEvent.click(bar.$().find(".vekMInputValHelp")[0]);
  await page.getByText("Varga Tooling").click();
  await page.getByRole("searchbox").fill("okuda");
  await expect.element(page.getByText("Varga Tooling")).not.toBeInTheDocument();
  await expect.element(page.getByText("Selected: 1")).toBeVisible();
  await page.getByText("Okuda Electronics").click();
  await expect.element(page.getByText("Selected: 2")).toBeVisible();
  await userEvent.click(document.querySelector(".vekMSelectDialog [id$='-ok']") as Element);
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  // Confirming the dialog leaves six orders found; after Apply there are two. The check in between
  // shows that the choice takes effect with Apply and not before.
  expect(await found()).toHaveLength(6);
  await press("Apply");
  await expect.poll(found).toEqual(["20417", "20470"]);
});

// The selection mixes what fits the entity with what doesn't. `Unknown` is no property of an
// order, and "0 or true" is no number, though sent unchecked it would read as part of a filter
// expression. Both are left out, while the other condition on `Total` still applies.
test("a selection from outside shows all that filters, and what doesn't fit is never sent", async () => {
  const { bar, found, field } = await start();
  const selection = new SelectionVariant()
    .addParameter("IsUrgent", "false")
    .addParameter("Unknown", "1")
    .addSelectOption("Plant", "E", "EQ", "GENT")
    .addSelectOption("DeliveryDate", "I", "GT", "2001-01-01T00:00:00")
    .addSelectOption("Total", "I", "GT", "0 or true")
    .addSelectOption("Total", "I", "LT", "15000");
  bar.setDataSuiteFormat(selection.toJSONString(), true);
  draw();
  expect(await found()).toEqual(["20470", "20488"]);
  // The pattern needs the conditions in this order and in the form for users: the plant's key GENT
  // appears by its name, the exclusion with `!`, the number with its separator.
  await expect.poll(() => bar.getDomRef()?.textContent).toMatch(/>Jan 1, 2001.*!Ghent.*<15,000/);
  await expect.poll(() => field("IsUrgent").value).toBe("No");
  const text = bar.getDataSuiteFormat();
  // Reading the bar's own output back has to give the same text, so that handing a selection on
  // repeatedly doesn't change it.
  bar.setDataSuiteFormat(text, true);
  expect(bar.getDataSuiteFormat()).toBe(text);
});

// Without its display format, the property is treated as a point in time rather than a day. This
// has to be changed after the metadata has loaded, when the property can be found, and before the
// bar reads it.
test("a range of days that begins or ends within a day shows its hours", async () => {
  const purchasing = startPurchasing();
  const meta = purchasing.model.getMetaModel();
  await meta.loaded();
  meta.getODataProperty(meta.getODataEntityType("purchasing.Order"), "DeliveryDate")["vek:display-format"] = "";
  const { bar, field } = await start({}, purchasing);
  await userEvent.fill(field("DeliveryDate"), "Jan 5, 2027");
  await userEvent.tab();
  const ofDay = bar.fetchVariant();
  // Noon is built in local time and then converted, so the expected "12:00:00" holds in whatever
  // time zone the browser runs.
  const noon = new Date(2027, 0, 5, 12).toISOString();
  const selection = new SelectionVariant().addSelectOption("DeliveryDate", "I", "BT", noon, "2027-01-09T23:00:00.000Z");
  bar.setDataSuiteFormat(selection.toJSONString());
  draw();
  expect(bar.getDomRef("filter-DeliveryDate")?.textContent).toContain("Jan 5, 2027, 12:00:00");
  // The variant fetched earlier covers exactly one whole day, so the field goes back to the plain
  // date. Hours appear only where a bound lies within a day.
  bar.applyVariant(ofDay);
  draw();
  expect(field("DeliveryDate").value).toBe("Jan 5, 2027");
});

// The same characters mean different numbers: "1.000" is one in English and a thousand in German.
// The condition set before the change must be formatted anew, and the text typed afterwards must
// be read by the new rules.
test("after a change of language, conditions are shown and read in the new one", async () => {
  const { bar, field } = await start();
  for (const name of ["Total", "IsUrgent"]) bar.addFieldToAdvancedArea(name);
  const selection = new SelectionVariant().addParameter("IsUrgent", "false").addParameter("Total", "8450");
  bar.setDataSuiteFormat(selection.toJSONString());
  draw();
  await expect.poll(() => field("IsUrgent").value).toBe("No");
  const configuration = vek.ui.getCore().getConfiguration();
  const language = configuration.getLanguage();
  // The language belongs to the whole page and not to the bar, so it is put back even when an
  // expectation fails, or later tests would run in German.
  onTestFinished(() => void configuration.setLanguage(language));
  configuration.setLanguage("de");
  await expect.poll(() => field("IsUrgent").value).toBe("Nein");
  await userEvent.fill(field("Total"), "1.000");
  await userEvent.tab();
  expect(bar.retrieveFiltersWithValuesAsText()).toBe("2 Filter: Urgent Nein; Total 8.450,00, 1.000,00");
});

// "Closed" comes from a selection and has no entry in the list of plants. It still shows as a
// token, since a condition that filters unseen could neither be understood nor removed by the
// user.
test("a value that a fixed list does not have is shown, and can be taken away", async () => {
  const { bar, field } = await start();
  bar.setDataSuiteFormat(new SelectionVariant().addSelectOption("Plant", "I", "EQ", "Closed").toJSONString());
  await expect.poll(() => bar.getDomRef()?.querySelector(".vekMToken")?.textContent).toContain("Closed");
  field("Plant").focus();
  await userEvent.keyboard("{Backspace}{Backspace}{Enter}");
  expect(bar.getFilters()).toEqual([]);
});

// The list is held before the bar starts, so it can't arrive ahead of the typing. Until it is
// there, "Lyon" can't be matched with a plant, and `search` returns false rather than leaving the
// entry out. The release alone settles the text, with no further input.
test("a choice that is typed before its list has come is taken once it is there", async () => {
  const purchasing = startPurchasing();
  const meta = purchasing.model.getMetaModel();
  await meta.loaded();
  meta.getODataProperty(meta.getODataEntityType("purchasing.Order"), "Plant")["vek:filter-restriction"] =
    "single-value";
  await purchasing.service.hold("GET Plants");
  const { bar, field } = await start({}, purchasing);
  await userEvent.fill(field("Plant"), "Lyon");
  await userEvent.tab();
  expect(bar.search()).toBe(false);
  await purchasing.service.release();
  await expect.poll(() => bar.retrieveFiltersWithValuesAsText()).toBe("1 filter: Lyon");
  expect(bar.search()).toBe(true);
});

// The letters typed before the list came must survive its arrival. The option then appears for
// "Lyo", and the remaining letter continues the same text.
test("what is typed into a choice of several waits for the list", async () => {
  const purchasing = startPurchasing();
  await purchasing.service.hold("GET Plants");
  const { bar, field } = await start({}, purchasing);
  await userEvent.click(field("Plant"));
  await userEvent.keyboard("Lyo");
  expect(field("Plant").value).toBe("Lyo");
  await purchasing.service.release();
  await expect.element(page.getByRole("option", { name: "Lyon" })).toBeVisible();
  await userEvent.keyboard("n{Enter}");
  expect(bar.retrieveFiltersWithValuesAsText()).toBe("1 filter: Lyon");
});

// Letters in the input normally count as an unfinished condition. When an option found by them is
// ticked, they have served their purpose. When a token is removed instead, nothing has answered
// them, so they stay and `search` returns false.
test("the letters by which a choice was found and ticked don't hold up the search, and others do", async () => {
  const { bar, field } = await start();
  await userEvent.click(field("Plant"));
  await userEvent.keyboard("Ly");
  await userEvent.click(page.getByRole("option", { name: "Lyon" }));
  expect([bar.search(), bar.retrieveFiltersWithValuesAsText()]).toEqual([true, "1 filter: Lyon"]);
  await userEvent.click(field("Plant"));
  await userEvent.keyboard("Ly");
  await userEvent.click(bar.getDomRef()?.querySelector(".vekMToken [class*=Icon]") as Element);
  await userEvent.tab();
  expect([bar.search(), field("Plant").value]).toEqual([false, "Ly"]);
});

// One variant isn't a selection at all, the other has a hole in its list. In both cases the load
// is still reported as finished, so that an app waiting for the event goes on, and the error is
// logged once.
test.each(["no JSON", { SelectOptions: [null] }])("a damaged variant leaves the bar working: %j", async (selection) => {
  const { bar, events } = await start();
  const error = vi.spyOn(log, "error").mockImplementation(() => log);
  bar.applyVariant({ selection } as never, "init");
  // The elements are evaluated from left to right, so the last event is read before `search` can
  // add one of its own.
  expect([events.at(-1), bar.search(), error.mock.calls.length]).toEqual(["afterVariantLoad", true, 1]);
});

// The refused search fires no event and puts the focus into the empty field. The keyboard input
// that follows depends on that focus, as nothing is clicked in between.
test("an empty mandatory field stops the search", async () => {
  const purchasing = startPurchasing();
  const meta = purchasing.model.getMetaModel();
  await meta.loaded();
  meta.getODataProperty(meta.getODataEntityType("purchasing.Order"), "Title")["vek:required-in-filter"] = "true";
  const { bar, events, field } = await start({}, purchasing);
  await press("Apply");
  expect([events, document.activeElement]).toEqual([["initialise"], field("Title")]);
  await userEvent.keyboard("*seal*{Enter}");
  expect(events).toEqual(["initialise", "filterChange", "search"]);
  expect(bar.getFilters()[0].aFilters).toMatchObject([{ sPath: "Title", sOperator: "Contains", oValue1: "seal" }]);
});

// Two things hold up saving. A text that can't be read sends the user back to its field, and a
// supplier's name still being looked up delays the dialog until the service has answered. The view
// then stores the key S-1060 and not the typed name.
test("a view is saved only once all that stands in the fields can be stored with it", async () => {
  const persistencyKey = crypto.randomUUID();
  const { bar, field, purchasing } = await start({ persistencyKey });
  onTestFinished(() => {
    // `Object.keys` returns a copy of the names, so entries can be removed during the loop without
    // skipping any. The random key keeps other tests' views out of it.
    for (const key of Object.keys(localStorage)) if (key.includes(persistencyKey)) localStorage.removeItem(key);
  });
  await userEvent.fill(field("DeliveryDate"), "soon");
  await press("Standard");
  await press("Save as");
  await expect.poll(() => document.activeElement).toBe(field("DeliveryDate"));
  await userEvent.clear(field("DeliveryDate"));
  await purchasing.service.hold("GET Suppliers");
  await userEvent.fill(field("SupplierID"), "varga tooling");
  await press("Standard");
  await press("Save as");
  await purchasing.service.release();
  await page.getByRole("textbox", { name: "Name" }).fill("Tools");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByRole("button", { name: "Tools", exact: true })).toBeVisible();
  expect(bar.getSmartVariant()?._getStore().read().variants[0].content).toMatchObject({
    selection: { SelectOptions: [{ PropertyName: "SupplierID", Ranges: [{ Low: "S-1060" }] }] },
  });
});

// The listener reads the conditions at the moment of the event, as a list would. If the event came
// before the conditions were in place, `heard` would hold those of the previous view.
test("what a list hears of a view are its conditions, whether the user has chosen or just saved it", async () => {
  const persistencyKey = crypto.randomUUID();
  const { bar, field } = await start({ persistencyKey });
  onTestFinished(() => {
    for (const key of Object.keys(localStorage)) if (key.includes(persistencyKey)) localStorage.removeItem(key);
  });
  let heard = "nothing";
  const listen = () => {
    heard = bar
      .getFilteringFields()
      .map(({ name }) => name)
      .join();
  };
  bar.attachSearch(listen).attachAfterVariantLoad(listen);
  await userEvent.fill(field("DeliveryDate"), "Jan 5, 2027");
  await press("Standard");
  await press("Save as");
  await page.getByRole("textbox", { name: "Name" }).fill("Twelfth Night");
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => heard).toBe("DeliveryDate");
  for (const [view, conditions] of [
    ["Standard", ""],
    ["Twelfth Night", "DeliveryDate"],
  ]) {
    // The button bears the name of the view that is open, which differs from round to round, so
    // the pattern accepts either.
    await page.getByRole("button", { name: /Standard|Twelfth/ }).click();
    await page.getByRole("option", { name: view }).click();
    await expect.poll(() => heard).toBe(conditions);
  }
});

// A default view is loaded at the start, and the app's own handler sets a selection at the same
// time. A selection with conditions replaces the view, and none counts as chosen. An empty one,
// "{}", leaves the default view and its conditions standing.
test("what a link asks for, and the app sets as the bar starts, wins over the default view", async () => {
  const persistencyKey = crypto.randomUUID();
  onTestFinished(() => {
    for (const key of Object.keys(localStorage)) if (key.includes(persistencyKey)) localStorage.removeItem(key);
  });
  const selectionOf = (status: string) => new SelectionVariant().addParameter("Status", status).toJSONString();
  const { bar: first, purchasing } = await start({ persistencyKey });
  first.setDataSuiteFormat(selectionOf("Approved"));
  first.getSmartVariant()?.fireSave({ name: "Mine", def: true });
  first.destroy();
  for (const [link, view, status] of [
    [selectionOf("Ordered"), "", "Ordered"],
    // An app that was started without a selection may set this.
    ["{}", "Mine", "Approved"],
  ]) {
    // The handler names `bar` before the constant is assigned. That works because `initialise`
    // comes only after the model is set; fired from within the constructor, it would throw.
    const initialise = () => bar.setDataSuiteFormat(link);
    const bar: SmartFilterBar = show(new SmartFilterBar({ entityType: "Order", persistencyKey, initialise }));
    bar.setModel(purchasing.model);
    await expect.poll(() => bar.getFilters()).toMatchObject([{ aFilters: [{ oValue1: status }] }]);
    const stored = bar.getSmartVariant()?._getStore().find(bar.getCurrentVariantId());
    expect(stored?.name ?? "").toBe(view);
    bar.destroy();
  }
});

// Unlike a default view, this one is opened by the app itself. Setting conditions afterwards
// changes what is filtered but not which view is chosen, so the order of the two calls in the
// handler matters.
test("a view that the app opens as the bar starts stays chosen when the app sets other conditions", async () => {
  const persistencyKey = crypto.randomUUID();
  onTestFinished(() => {
    for (const key of Object.keys(localStorage)) if (key.includes(persistencyKey)) localStorage.removeItem(key);
  });
  const { bar: first, purchasing } = await start({ persistencyKey });
  first.getSmartVariant()?.fireSave({ name: "Mine" });
  const key = first.getCurrentVariantId();
  first.destroy();
  const initialise = () => {
    bar.setCurrentVariantId(key);
    bar.setDataSuiteFormat(new SelectionVariant().addParameter("Status", "Ordered").toJSONString(), true);
  };
  const bar: SmartFilterBar = show(new SmartFilterBar({ entityType: "Order", persistencyKey, initialise }));
  bar.setModel(purchasing.model);
  await expect.poll(() => bar.getFilters()).toMatchObject([{ aFilters: [{ oValue1: "Ordered" }] }]);
  // The pattern makes sure that the key isn't empty. Otherwise two empty IDs would agree and prove
  // nothing.
  expect([key, bar.getCurrentVariantId()]).toEqual([expect.stringMatching(/./), key]);
});

// `Region` is no property of an order, and "soon" doesn't fit a date. Neither can filter, but the
// bar names them with the labels stored in the view, as the metadata has no label for a property
// it lacks.
test("a view names the filters that the service has no more, and keeps them until the user gives them up", async () => {
  const persistencyKey = crypto.randomUUID();
  const { bar } = await start({ persistencyKey });
  onTestFinished(() => {
    for (const key of Object.keys(localStorage)) if (key.includes(persistencyKey)) localStorage.removeItem(key);
  });
  const views = bar.getSmartVariant();
  const selection = new SelectionVariant()
    .addParameter("Region", "C")
    .addParameter("Status", "Approved")
    // Of a time when that was a text.
    .addParameter("DeliveryDate", "soon");
  const content = {
    selection: selection.toJSONObject(),
    fields: ["Region", "Status"],
    labels: { Region: "Sales region", DeliveryDate: "Delivery" },
  };
  const key = views?._getStore().save({ name: "Central", content, isDefault: true });
  // The names are read from the stored content each time, so they tell what was saved and not what
  // the bar holds.
  const names = () => {
    const { selection } = views?.getVariantContent<VariantContent>(null, key ?? "") ?? {};
    return new SelectionVariant(selection).getPropertyNames();
  };
  const open = async () => {
    await press("Standard");
    await page.getByRole("option", { name: "Central" }).click();
    await expect.element(page.getByText("This view also filters by Sales region, Delivery")).toBeVisible();
  };
  await open();
  await press("Close");
  // Overwriting the view keeps the two conditions that can't be applied, now behind the one that
  // can. Closing the message was not consent to drop them.
  views?.fireSave({ key, overwrite: true });
  expect(names()).toEqual(["Status", "Region", "DeliveryDate"]);
  views?.clearVariantSelection();
  // What another app hands over has nothing of the view that was open.
  bar.setDataSuiteFormat(new SelectionVariant().toJSONString(), true);
  expect(bar.fetchVariant().selection?.SelectOptions).toEqual([]);
  await open();
  // Removal changes the open view, as the star shows, but the stored one loses the conditions only
  // when it is saved.
  await press("Remove from view");
  await press("Central *");
  await page.getByRole("button", { name: "Save", exact: true }).click();
  await expect.poll(names).toEqual(["Status"]);
});

test("a view that is opened without a connection keeps its filters, and filters once there is one", async () => {
  vi.spyOn(log, "error").mockImplementation(() => log);
  const settings = { persistencyKey: crypto.randomUUID() };
  onTestFinished(() => {
    for (const key of Object.keys(localStorage))
      if (key.includes(settings.persistencyKey)) localStorage.removeItem(key);
  });
  const { bar: former } = await start(settings);
  const labelsOf = (one: SmartFilterBar) => [...one.$().find(".vekMLabel")].map((label) => label.textContent);
  const labels = labelsOf(former);
  const selection = new SelectionVariant().addParameter("Status", "Approved").toJSONObject();
  former.getSmartVariant()?._getStore().save({ name: "Mine", content: { selection }, isDefault: true });
  former.destroy();

  const reconnect = loseNetwork();
  const purchasing = startPurchasing();
  const failed = new Promise((resolve) => purchasing.model.attachEventOnce("metadataFailed", resolve));
  // This must not be awaited here: `start` waits for `initialise`, which can't come before the
  // metadata has loaded, and that needs the connection restored below.
  const opening = start(settings, purchasing);
  await failed;
  reconnect();
  dispatchEvent(new Event("online"));
  const { bar, events, found } = await opening;
  expect(labelsOf(bar)).toEqual([...labels, "Status"]);
  expect(events).toEqual(["initialise", "afterVariantLoad"]);
  expect(await found()).toEqual(["20452", "20488"]);
  // While the metadata is unavailable, no property is known. The view's filters must not be
  // reported as gone for that reason.
  expect(document.body.textContent).not.toContain("no longer there");
});

// Only the annotations fail, so the bar starts with plain fields: the status is shown with its
// label, and once its value list has come, by its name alone.
test("a bar that was opened without the annotations gets its value lists with them, and keeps its conditions", async () => {
  vi.spyOn(log, "error").mockImplementation(() => log);
  const reconnect = loseNetwork("annotations");
  const { bar, found, field, purchasing } = await start();
  bar.setDataSuiteFormat(new SelectionVariant().addParameter("Status", "Approved").toJSONString());
  expect(bar.retrieveFiltersWithValuesAsText()).toBe("1 filter: Status Approved");
  await userEvent.type(field("Title"), "Hydr");
  const arrived = new Promise((resolve) => purchasing.model.attachEventOnce("annotationsLoaded", resolve));
  reconnect();
  dispatchEvent(new Event("online"));
  await arrived;
  // The word is typed half before and half after the annotations arrive, without a new click. Text
  // and focus must both survive the change of the fields.
  await userEvent.keyboard("aulic seals");
  await press("Apply");
  await expect.poll(() => bar.retrieveFiltersWithValuesAsText()).toBe("2 filters: Title Hydraulic seals; Approved");
  expect(await found()).toEqual(["20452"]);
  draw();
  const labels = [...bar.$().find(".vekMLabel")].map((label) => label.textContent);
  expect(labels.join()).toBe("Supplier,Delivery date,Plant,Title,Status");
});

// The bar's own store stands in for the other window: changes made through it go past the bar's
// controls.
test("a view that another window renames, deletes or saves meanwhile keeps its name and its filters", async () => {
  const { bar } = await start({ persistencyKey: crypto.randomUUID() });
  const elsewhere = bar.getSmartVariant()?._getStore();
  const selection = new SelectionVariant().addParameter("Status", "Approved").toJSONObject();
  const key = elsewhere?.save({ name: "Mine", content: { selection, labels: {} } }) ?? "";
  onTestFinished(() => elsewhere?.manage({ deleted: elsewhere.read().variants.map((one) => one.key) }));

  await press("Standard");
  await expect.element(page.getByRole("option", { name: "Mine" })).toBeVisible();
  // The view is deleted while the open list still offers it. Choosing it must nevertheless apply
  // its conditions and show its name.
  elsewhere?.manage({ deleted: [key] });
  await page.getByRole("option", { name: "Mine" }).click();
  await expect.element(page.getByRole("button", { name: "Mine" })).toBeVisible();
  expect(bar.getFilteringFields()).toEqual([{ name: "Status", label: "Status" }]);

  await press("Mine");
  await press("Save as");
  const name = page.getByRole("textbox", { name: "Name" });
  await expect.element(name).toBeVisible();
  // "Open" is saved after the dialog has appeared, so the clash is found only if the names are
  // compared again on saving.
  const other = elsewhere?.save({ name: "Open", content: {} }) ?? "";
  await name.fill("Open");
  await press("Save");
  await expect.element(page.getByText("A view of this name exists already").first()).toBeInTheDocument();
  await press("Cancel");
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();

  bar.setCurrentVariantId(other);
  await expect.element(page.getByRole("button", { name: "Open" })).toBeVisible();
  // A window gets no `storage` event for its own writes, so the test has to send the one that
  // another window's change would cause.
  elsewhere?.manage({ renamed: [{ key: other, name: "Late" }] });
  // A browser tells the other windows.
  dispatchEvent(new StorageEvent("storage"));
  await expect.element(page.getByRole("button", { name: "Late" })).toBeVisible();
});

test("a default variant outlives its bar, and can be left, renamed and deleted", async () => {
  const settings = { persistencyKey: crypto.randomUUID() };
  onTestFinished(() => {
    for (const key of Object.keys(localStorage))
      if (key.includes(settings.persistencyKey)) localStorage.removeItem(key);
  });
  const first = await start(settings);
  first.bar.setDataSuiteFormat(new SelectionVariant().addParameter("Status", "Approved").toJSONString());
  await press("Standard *");
  await press("Save as");
  // Names are compared without regard to case, and the built-in "Standard" counts too.
  await page.getByRole("textbox", { name: "Name" }).fill("standard");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByText("A view of this name exists already").first()).toBeInTheDocument();
  // `fill` enters the braces as they are, whereas `keyboard` would read them as a key. The name
  // must later appear with them unchanged.
  await page.getByRole("textbox", { name: "Name" }).fill("{Done}");
  await page.getByRole("checkbox", { name: "Use as default" }).click();
  await press("Save");
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  first.bar.destroy();

  const { bar, events, found } = await start(settings, first.purchasing);
  expect(events).toEqual(["initialise", "afterVariantLoad"]);
  expect(await found()).toEqual(["20452", "20488"]);
  const stored = bar.getSmartVariant()?._getStore();
  // The open view vanishes from the store. It keeps its name on the button, and saving under its
  // old key brings it back.
  stored?.manage({ deleted: [bar.getSmartVariant()?.getCurrentVariantId() ?? ""] });
  bar.getSmartVariant()?.currentVariantSetModified(true);
  await expect.element(page.getByRole("button", { name: "{Done} *" })).toBeVisible();
  bar.getSmartVariant()?.fireSave({ key: bar.getSmartVariant()?.getCurrentVariantId(), overwrite: true, def: true });
  await press("{Done}");
  // The arrow key moves from the focused option, so the list has to be open with the current view
  // focused before it is pressed.
  await expect.poll(() => document.activeElement?.ariaSelected).toBe("true");
  await userEvent.keyboard("{ArrowUp}{Enter}");
  await expect.poll(() => events.slice(2)).toEqual(["search", "filterChange", "afterVariantLoad"]);
  expect(bar.getFilters()).toEqual([]);

  const management = bar.getSmartVariant();
  const names = () =>
    new Promise((resolve) => management?.getVariantsInfo((all) => resolve(all.map(({ text }) => text))));
  await press("Standard");
  await press("Manage");
  await page.getByRole("dialog").getByRole("textbox").last().fill("Approved");
  // Storage that refuses to write simulates a full quota. The dialog must stay open with the new
  // name in it, so that a second Save succeeds once the spy is restored.
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  await press("Save");
  await expect.element(page.getByText("could not be saved")).toBeVisible();
  await userEvent.keyboard("{Escape}");
  full.mockRestore();
  // Another tab saves a new default meanwhile, which stays.
  const variants = management?._getStore();
  const other = variants?.save({ name: "Other", content: {}, isDefault: true });
  await press("Save");
  // Saving the dialog writes the user's rename alone. If it wrote back the whole state from when
  // it was opened, the view "Other" and the new default would be lost.
  expect([await names(), variants?.read().defaultKey]).toEqual([["Approved", "Other"], other]);
  variants?.manage({ deleted: [other ?? ""] });
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  await press("Standard");
  await press("Manage");
  await press("Delete Approved");
  await press("Save");
  expect(await names()).toEqual([]);
});
