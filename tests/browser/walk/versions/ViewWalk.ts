/*
 * Plays steps on a filter bar with saved views, and keeps its own account of what each view should
 * filter by. carryOut applies a step to the page and to that account, then look compares the two;
 * the first difference ends the run. An update destroys the bar and the model and opens new ones
 * under the same persistency key, so the views have to come back from storage. enterView splits a
 * view's conditions into shown and lost ones and checks what the page says about the latter.
 */
import SmartFilterBar from "vek/ui/comp/smartfilterbar/SmartFilterBar";
import type Filter from "vek/ui/model/Filter";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import clock from "../clock";
import Network from "../Network";
import tellStory from "../tellStory";
import user from "../user";
import { FIELDS, type Step } from "./steps";

/** A field's name and a value, as in "Region North". */
type Conditions = string[];

const ROOT = "/odata/versions/";
/** Long enough for a popup, and for a bar to learn its fields. */
const MOMENT = 1000;

/**
 * The key ID is there in every version, so the entity type stays valid even when all the other
 * fields have gone.
 */
const describe = (
  names: string[],
) => `<edmx:Edmx Version="1.0" xmlns:edmx="http://schemas.microsoft.com/ado/2007/06/edmx">
  <edmx:DataServices><Schema Namespace="v" xmlns="http://schemas.microsoft.com/ado/2008/09/edm">
    <EntityType Name="Order"><Key><PropertyRef Name="ID"/></Key><Property Name="ID" Type="Edm.String"/>
      ${names.map((name) => `<Property Name="${name}" Type="Edm.String"/>`).join("")}
    </EntityType>
    <EntityContainer Name="Orders"><EntitySet Name="Orders" EntityType="v.Order"/></EntityContainer>
  </Schema></edmx:DataServices></edmx:Edmx>`;

/** Somebody who keeps views of a list, while the service gets one version after another. */
export default class ViewWalk {
  private readonly network = new Network(ROOT);
  private readonly host = document.body.appendChild(document.createElement("div"));
  private readonly persistencyKey = crypto.randomUUID();
  readonly story: string[] = [];
  /** What each field is called at present; one that has gone has no name. */
  private names: (string | undefined)[] = [...FIELDS];
  private model!: ODataModel;
  private bar!: SmartFilterBar;

  /** What each view is to its user. */
  private readonly views: Conditions[] = [];
  /**
   * Both are indexes into views. -1 means that there is no such view, and enterView then finds no
   * conditions.
   */
  private standard = -1;
  private current = -1;
  /** What the page filters by, and what the chosen view would filter by, if the service had the fields. */
  private shown: Conditions = [];
  private lost: Conditions = [];
  /** What the app's list filters by. */
  private listed: Conditions = [];

  /** @returns The story, if a view finds other records than it did, and doesn't say so. */
  static take(steps: Step[]): Promise<string | undefined> {
    return tellStory(() => new ViewWalk(), steps);
  }

  private constructor() {
    const headers = { "Content-Type": "application/xml" };
    // Builds the answer anew for each request, so a model opened after an update learns the names
    // of that moment.
    const handle = () => ({ status: 200, headers, body: describe(this.present) });
    this.network.connect({ handle }, { onCarriedOut: () => () => {}, onFailed() {} });
  }

  private get present(): string[] {
    return this.names.filter((name) => name !== undefined);
  }

  async run(steps: Step[]): Promise<string | undefined> {
    await this.open();
    for (const step of steps) {
      // The comparison is skipped when the step itself has found a fault.
      const fault = (await this.carryOut(step)) ?? this.look();
      if (fault) return fault;
    }
    return undefined;
  }

  private async open(): Promise<void> {
    // A new address for each model, so metadata kept for the former address can't stand in for the
    // next version's.
    this.model = new ODataModel(`${ROOT}${crypto.randomUUID()}/`);
    this.bar = new SmartFilterBar({ entityType: "Order", persistencyKey: this.persistencyKey });
    this.listed = [];
    const list = () => {
      this.listed = valuesIn(this.bar.getFilters());
    };
    this.bar.attachSearch(list).attachAfterVariantLoad(list).setModel(this.model).placeAt(this.host);
    await clock.pass(MOMENT);
  }

  private async carryOut(step: Step): Promise<string | undefined> {
    const management = this.bar.getSmartVariant();
    switch (step.do) {
      case "enter": {
        const name = this.names[step.field];
        const input = name && this.bar.getDomRef(`filter-${name}`)?.querySelector("input");
        // A dropped field has no name and no input, so the step is passed over.
        if (!input) return;
        this.story.push(`${name} may be ${step.value}`);
        // Values of one field add up, and a repeated one counts once: North, South and North again
        // for Region give "Region North" and "Region South".
        this.shown = [...new Set([...this.shown, `${name} ${step.value}`])];
        user.replace(input, step.value);
        user.press("Enter");
        user.leave();
        break;
      }
      case "save as":
        // Lost conditions are saved too, unless the user gave them up. With "Plant West" shown and
        // "Region North" lost, the view gets both, and Region filters again once the service has
        // it back.
        this.views.push([...this.shown, ...this.lost]);
        this.current = this.views.length - 1;
        if (step.isDefault) this.standard = this.current;
        this.story.push(`this is kept as View ${this.current}${step.isDefault ? ", the default" : ""}`);
        management?.fireSave({ name: `View ${this.current}`, overwrite: false, def: step.isDefault });
        break;
      case "save":
        // Without a current view there is nothing to overwrite.
        if (this.current < 0) return;
        this.views[this.current] = [...this.shown, ...this.lost];
        this.story.push(`View ${this.current} is saved`);
        management?.fireSave({ key: management.getCurrentVariantId(), overwrite: true });
        break;
      case "choose": {
        if (!this.views[step.view]) return;
        this.story.push(`View ${step.view} is chosen`);
        user.click(management?.getFocusDomRef() as Element);
        // The rows exist once the popup has opened, so they are looked up after the wait.
        await clock.pass(MOMENT);
        const rows = [...document.querySelectorAll(".vekMPopover .vekMLIB")];
        user.click(rows.find((row) => row.textContent === `View ${step.view}`) as Element);
        return this.enterView(step.view, step.givesUp);
      }
      case "update": {
        const { field, change } = step;
        const former = this.names[field];
        // For field 0, a drop gives undefined, a renaming "NewRegion" and a restoring "Region".
        // After the renaming, "Region North" counts as lost, since conditions keep the name they
        // were entered with.
        this.names[field] = { drops: undefined, renames: `New${FIELDS[field]}`, restores: FIELDS[field] }[change];
        this.story.push(`the next version has ${this.names[field] ?? "nothing"} for ${former ?? "nothing"}`);
        // Read before close(), which destroys the bar that knows the key.
        const [view, key] = [this.current, this.bar.getCurrentVariantId()];
        this.close();
        await this.open();
        // A new bar starts with the default view, or with none if standard is -1. The former view
        // is set by its key if there was one and no other view is the default.
        if (!key || (this.standard >= 0 && this.standard !== view)) return this.enterView(this.standard, step.givesUp);
        // As a page does whose address names its view.
        this.bar.setCurrentVariantId(key);
        this.bar.search();
        return this.enterView(view, step.givesUp);
      }
    }
    await clock.pass(MOMENT);
    return undefined;
  }

  /**
   * Call it after the page has been made to show the view. If Region has gone from "Region North"
   * and "Plant West", shown gets "Plant West", lost gets "Region North", and the dialog must
   * contain "Region".
   */
  private async enterView(index: number, givesUp: boolean): Promise<string | undefined> {
    await clock.pass(MOMENT);
    const all = this.views[index] ?? [];
    const isThere = (condition: string) => this.present.includes(nameIn(condition));
    this.current = index;
    this.shown = all.filter(isThere);
    this.lost = all.filter((one) => !isThere(one));
    const dialog = document.querySelector("[role=alertdialog]");
    const told = dialog?.textContent ?? "";
    // Without a dialog the text is empty, so a single lost field is already a fault here.
    const untold = this.lost.map(nameIn).find((name) => !told.includes(name));
    if (untold) return `nobody is told that ${untold} has gone: "${told}"`;
    if (!dialog) return undefined;
    // The opposite fault: a message although the view has lost nothing.
    if (!this.lost.length) return `for no reason the page says "${told}"`;
    this.story.push(givesUp ? "the user gives up what has gone" : "the user keeps what has gone");
    // The entry in views stays as it is until a save, so choosing the view again brings back the
    // lost conditions.
    if (givesUp) this.lost = [];
    await this.answer(givesUp ? "Remove from view" : "Close");
    return undefined;
  }

  /**
   * Does nothing but wait if there is no such button, so end() can call it without knowing whether
   * a dialog is open.
   */
  private async answer(label: string): Promise<void> {
    const buttons = [...document.querySelectorAll("[role=alertdialog] button")];
    const button = buttons.find(({ textContent }) => textContent === label);
    if (button) user.click(button);
    await clock.pass(MOMENT);
  }

  private look(): string | undefined {
    const expected = this.shown.toSorted();
    const isNamed = !this.bar.getSmartVariant()?.currentVariantGetModified();
    // The list is compared while the view counts as unmodified, and before search() below, whose
    // event would fill it afresh. Both sides are sorted, so the order of entering doesn't matter.
    if (isNamed && String(this.listed) !== String(expected)) {
      return `under the view's name the list has ${this.listed} instead of ${expected}`;
    }
    const found = this.bar.search() ? valuesIn(this.bar.getFilters()) : "no search";
    return String(found) === String(expected) ? undefined : `the search has ${found} instead of ${expected}`;
  }

  private close(): void {
    this.bar.destroy();
    this.model.destroy();
  }

  async end(): Promise<void> {
    user.leave();
    // An open dialog is answered while its bar still exists.
    await this.answer("Close");
    this.close();
    vek.ui.getCore().getUIArea(this.host)?.destroy();
    this.host.remove();
    await clock.pass(MOMENT);
    this.network.close();
    // Removes the entries of this walk's own key and leaves the rest of the storage alone.
    for (const key of Object.keys(localStorage)) if (key.includes(this.persistencyKey)) localStorage.removeItem(key);
  }
}

const nameIn = (condition: string) => condition.split(" ")[0];

/**
 * Goes down into nested filters and writes each leaf in the form of Conditions, such as "Region
 * North", so that look can compare them as text.
 */
function valuesIn(filters: Filter[]): string[] {
  const all = filters.flatMap((filter): string[] =>
    filter.aFilters ? valuesIn(filter.aFilters) : [`${filter.sPath} ${filter.oValue1}`],
  );
  return all.sort();
}
