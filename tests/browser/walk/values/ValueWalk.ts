/*
 * Carries out choices of values in a form of smart fields and in a smart filter bar, over a
 * simulated OData service, and reports the first difference from what was chosen. Before a choice
 * is typed or clicked, its expected outcome is noted in held or filters. Model, search and inputs
 * are compared with these only after a long wait, never right after a hasty step. The service's
 * store supplies both the entries to choose from and the names that the fields should show.
 */
import VBox from "vek/m/VBox";
import SmartField from "vek/ui/comp/smartfield/SmartField";
import SmartFilterBar from "vek/ui/comp/smartfilterbar/SmartFilterBar";
import Configuration from "vek/ui/core/Configuration";
import type Filter from "vek/ui/model/Filter";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import { V2Service } from "../../../../server/odata/V2Service.js";
import annotations from "../../../odata/lists/annotations.xml?raw";
import { Lists } from "../../../odata/lists/Lists.js";
import metadata from "../../../odata/lists/metadata.xml?raw";
import clock from "../clock";
import createDice from "../dice";
import Network from "../Network";
import tellStory from "../tellStory";
import user from "../user";
import { FIELDS, type Field, NAMED, RELATED, SINGLE, type Step } from "./steps";

type Row = Record<string, string | number | boolean>;

const ROOT = "/odata/values/";
const SETS: Record<Field, string> = {
  Rate: "Rates",
  Factor: "Factors",
  Customer: "Customers",
  Country: "Countries",
  Region: "Regions",
  City: "Cities",
};
const DOCUMENTS: Record<string, string> = { "metadata.xml": metadata, "annotations.xml": annotations };
/** Long enough for a popup, and for the answers to all questions that one choice leads to. */
const [MOMENT, REST] = [400, 15_000];

/** Somebody who chooses values in a form and in a filter bar, while the answers take their time. */
export default class ValueWalk {
  private readonly store = new Lists(ROOT, metadata);
  private readonly network;
  private readonly model;
  private readonly form;
  private readonly bar;
  /**
   * Added to the page as soon as the walk is created, so end has to remove it.
   */
  private readonly host = document.body.appendChild(document.createElement("div"));
  readonly story: string[];
  /**
   * Counts from 1 like the keys of the orders, while held counts from 0: order 1 is held[0].
   */
  private order = 1;
  /** Something has had to be asked again since all was known last. */
  private wasCutOff = false;
  /** Another field's entry has led to the question for it, and that got no answer. It waits for the record to be shown again. */
  private mayLackRegionName = false;
  /** What was chosen last, by order and field. */
  private readonly held: Record<string, string>[];
  /**
   * A field without an entry here must not occur in the search at all.
   */
  private readonly filters = new Map<Field, Set<string>>();

  /** @returns The story, if what was chosen is not what the records and the filters hold. */
  static take(language: string, seed: number, steps: Step[]): Promise<string | undefined> {
    // The walk is created within the callback because tellStory has to start the clock first.
    return tellStory(() => new ValueWalk(language, seed), steps);
  }

  /**
   * The order counts: the language is set before any control is created, and the network is
   * connected before the model, which asks for its metadata at once.
   */
  private constructor(
    private readonly language: string,
    seed: number,
  ) {
    this.story = [`in ${language}`];
    Configuration.current.setFormatLocale(language);
    const pick = createDice(seed);
    this.network = new Network(ROOT, () => pick([100, 300, 1000, 3000]));
    this.network.connect(new V2Service(this.store, (name: string) => DOCUMENTS[name]), {
      onCarriedOut: () => () => {},
      onFailed() {},
    });
    this.model = new ODataModel(ROOT, { annotationURI: `${ROOT}annotations`, defaultBindingMode: "TwoWay" });
    // These are new objects, so what is saved to the store later doesn't change what is expected.
    this.held = this.store.sets.Orders.map((order: Row) => this.valuesOf(order));
    // One field for each entry of FIELDS, in that order: frameOf finds them by index.
    this.form = new VBox({ items: Object.keys(FIELDS).map((name) => new SmartField({ value: `{${name}}` })) });
    this.bar = new SmartFilterBar({ entityType: "Order" });
    new VBox({ items: [this.bar, this.form] }).setModel(this.model).placeAt(this.host);
  }

  private valuesOf(order: Row): Record<string, string> {
    return Object.fromEntries(Object.entries(FIELDS).map(([name, decimals]) => [name, plain(order[name], decimals)]));
  }

  /**
   * Reads all orders first, since look compares every one of them, though the form shows just one.
   * After a hasty step nothing is checked, and a loss stays noted until the next long wait. The
   * last step is never hasty, as nothing follows it.
   */
  async run(steps: Step[]): Promise<string | undefined> {
    this.model.read("/Orders", {});
    await clock.pass(REST);
    this.form.bindElement("/Orders(1)");
    await clock.pass(REST);
    for (const [index, step] of steps.entries()) {
      await this.carryOut(step);
      const next = steps[index + 1];
      // A name that can't be looked up waits for its record to be shown, and one in a filter for the next search.
      const isLeft = this.wasCutOff && (next?.do === "show" || (next?.do === "choose" && next.place === "filter"));
      const isHasty = step.isHasty && next && !isLeft && !dependsOn(next, step);
      this.story.push(isHasty ? "and at once" : "and waits");
      await clock.pass(isHasty ? MOMENT : REST);
      if (isHasty) continue;
      // After a loss the service isn't compared, because the lost request may have been that of
      // the save. Changes that are still pending then are sent by a later save, at the latest by
      // the one after the loop.
      const isSaved = step.do === "save" && !this.wasCutOff;
      const fault = this.look() ?? (isSaved ? this.compare("the service has", this.store.sets.Orders) : undefined);
      if (fault) return fault;
      this.wasCutOff = false;
      this.network.failNext();
    }
    this.model.submitChanges();
    await clock.pass(REST);
    return this.compare("the service has", this.store.sets.Orders);
  }

  private async carryOut(step: Step): Promise<void> {
    if (step.do === "save") {
      this.story.push("the user saves");
      this.model.submitChanges();
      return;
    }
    if (step.do === "show") {
      this.order = step.order;
      this.mayLackRegionName = false;
      this.story.push(`order ${step.order} is shown`);
      this.form.bindElement(`/Orders(${step.order})`);
      return;
    }
    const { field, place, way } = step;
    // The step's number is wrapped around: entry 7 of 3 offered is the one at index 1. At least
    // one entry must be offered, or there is nothing to choose.
    const offered = this.offered(place, field);
    const entry = offered[step.entry % offered.length];
    const value = plain(entry[field], FIELDS[field]);
    // A number has to be typed as the language writes it, while value keeps the plain form for
    // comparing.
    const shownKey = FIELDS[field] ? this.write(Number(value), FIELDS[field]) : value;
    const text = way === "key" ? shownKey : `${entry.Name}`;
    this.story.push(
      `in the ${place}, ${field} ${value} is chosen by its ${way}: ${text}${step.isCutOff ? ", off line" : ""}`,
    );
    // Set before anything is typed, since the typing itself can send the request that is to be
    // lost.
    if (step.isCutOff) this.network.failNext("is lost");
    this.wasCutOff ||= step.isCutOff;
    this.mayLackRegionName ||= step.isCutOff && field !== "Region";
    const frame = this.frameOf(place, field);
    const input = frame.querySelector("input") as HTMLInputElement;
    // Who types what stands there already changes nothing.
    if (place === "filter" || way === "list" || input.value !== text) this.expect(place, field, entry, value);
    const opener = frame.querySelector(".vekMInputValHelpInner");
    // A field without a value help gets the name typed instead, even if the way is the list.
    if (way === "list" && opener) await this.chooseFrom(opener, `${entry.Name}`);
    else {
      user.replace(input, text);
      if (place === "filter") user.press("Enter");
      user.leave();
    }
  }

  /**
   * Waits long after opening and after searching, so that the rows are there to be looked through.
   * After the choice it waits only for the popup, so questions that the choice leads to can still
   * be open when the next step begins.
   */
  private async chooseFrom(opener: Element, name: string): Promise<void> {
    user.click(opener);
    await clock.pass(REST);
    const dialog = document.querySelector(".vekMSelectDialog") as Element;
    user.replace(dialog.querySelector("input") as HTMLInputElement, name);
    await clock.pass(REST);
    const rows = [...dialog.querySelectorAll(".vekMLIB")];
    const row = rows.find((one) => one.querySelector(".vekMSLITitle, .vekMSLITitleOnly")?.textContent === name);
    if (!row) throw new Error(`The list has no ${name}: ${rows.map((one) => one.textContent).slice(0, 3)}`);
    // Where several can be selected, a click on a selected row would take it away.
    if (!row.matches(".vekMLIBSelected")) user.click(row);
    const select = dialog.querySelector("[id$='-ok']");
    if (select?.checkVisibility()) user.click(select);
    await clock.pass(MOMENT);
  }

  /** The entries that go with what was chosen before. */
  private offered(place: string, field: Field): Row[] {
    // Regions and cities depend on the country: that of the order on show, or all countries in the
    // filter. Without a country, those of DE are offered. Closed ones are left out here, but not
    // among the other fields' entries.
    const countries = place === "form" ? [this.held[this.order - 1].Country] : [...(this.filters.get("Country") ?? [])];
    const entries: Row[] = this.store.sets[SETS[field]];
    if (field !== "Region" && field !== "City") return entries;
    return entries.filter(
      ({ Country, IsClosed }) => !IsClosed && (countries[0] ? countries : ["DE"]).includes(`${Country}`),
    );
  }

  /**
   * A city chosen in the form brings its region along, but one in the filter doesn't. Filters
   * gather values: choosing A and then B expects both, except for SINGLE, where B replaces A.
   */
  private expect(place: string, field: Field, entry: Row, value: string): void {
    if (place === "form") {
      this.held[this.order - 1][field] = value;
      if (field === "City") this.held[this.order - 1].Region = String(entry.Region);
    } else {
      this.filters.set(field, new Set([...((field !== SINGLE && this.filters.get(field)) || []), value]));
    }
  }

  private frameOf(place: string, field: Field): Element {
    const index = Object.keys(FIELDS).indexOf(field);
    const control = place === "form" ? this.form.getItems()[index] : undefined;
    return (control?.getDomRef() ?? this.bar.getDomRef(`filter-${field}`)) as Element;
  }

  private look(): string | undefined {
    const orders = this.held.map((_, index) => this.model.getProperty(`/Orders(${index + 1})`));
    return this.compare("the page has", orders) ?? this.compareFilters() ?? this.compareFields();
  }

  /**
   * Comparing JSON works because valuesOf lists the fields in the order of FIELDS on both sides,
   * and giving a new value to a field in held keeps its place.
   */
  private compare(who: string, orders: Row[]): string | undefined {
    const [found, expected] = [orders.map((order) => this.valuesOf(order)), this.held].map((all) =>
      JSON.stringify(all),
    );
    return found === expected ? undefined : `${who} ${found} instead of ${expected}`;
  }

  /**
   * Starts a search itself, and counts it as a fault if the bar doesn't carry it out. Both sides
   * are sorted, so the order of choices doesn't matter.
   */
  private compareFilters(): string | undefined {
    const found = this.bar.search() ? valuesIn(this.bar.getFilters()) : "no search";
    const expected = [...this.filters]
      .flatMap(([name, values]) => [...values].map((value) => `${name} ${value}`))
      .sort();
    return String(found) === String(expected) ? undefined : `the search has ${found} instead of ${expected}`;
  }

  private compareFields(): string | undefined {
    for (const [name, decimals] of Object.entries(FIELDS) as [Field, number][]) {
      const value = this.held[this.order - 1][name];
      const { Country } = this.held[this.order - 1];
      // Regions of several countries may share a key, so the country has to match as well.
      const entry = this.store.sets[SETS[name]].find(
        (one: Row) => plain(one[name], decimals) === value && (name !== "Region" || one.Country === Country),
      );
      // A named field shows the entry's name, or the bare key if there is no such entry.
      const expected = NAMED.includes(name)
        ? (entry?.Name ?? value)
        : decimals
          ? this.write(Number(value), decimals)
          : value;
      const input = this.frameOf("form", name).querySelector("input") as HTMLInputElement;
      // Only the bare key is excused: any other text is still a fault.
      if (name === "Region" && this.mayLackRegionName && input.value === value) continue;
      if (input.value !== expected) return `${name} shows "${input.value}" instead of "${expected}"`;
      if (input.ariaInvalid === "true") return `${name} is refused`;
    }
    return undefined;
  }

  /**
   * With two decimals, 1234.5 becomes 1,234.50 in English and 1.234,50 in German.
   */
  private write(value: number, decimals: number): string {
    return new Intl.NumberFormat(this.language, { minimumFractionDigits: decimals }).format(value);
  }

  /**
   * Leaving the field lets a last entry take effect while model and network still work. The
   * controls go before their model, and the network closes last, after open requests have had time
   * to end. The language is reset because the configuration outlives the walk.
   */
  async end(): Promise<void> {
    user.leave();
    await clock.pass(REST);
    vek.ui.getCore().getUIArea(this.host)?.destroy();
    this.host.remove();
    this.model.destroy();
    await clock.pass(REST);
    this.network.close();
    Configuration.current.setFormatLocale(null);
  }
}

/** Whether what is offered next, or comes of it, isn't known before the answers. What is entered for a city's region stays. */
function dependsOn(next: Step, step: Step): boolean {
  // A related field has to wait after any other kind of step, even a save. Only after a city in
  // the form may another related field there follow at once, unless it is the country.
  if (next.do !== "choose" || !RELATED.includes(next.field)) return false;
  const isOfCity = step.do === "choose" && step.field === "City" && step.place === next.place;
  return !(isOfCity && next.place === "form" && next.field !== "Country");
}

/**
 * With decimals, "1.50" and 1.5 both become "1.5", and null becomes "0". Without, null and
 * undefined become an empty text.
 */
const plain = (value: unknown, decimals: number): string => (decimals ? String(Number(value)) : String(value ?? ""));

/**
 * Flattens nested filters into pairs of path and first value. Operators, and how the filters are
 * joined, are not compared.
 */
function valuesIn(filters: Filter[]): string[] {
  const all = filters.flatMap((filter): string[] =>
    filter.aFilters ? valuesIn(filter.aFilters) : [`${filter.sPath} ${filter.oValue1}`],
  );
  return all.sort();
}
