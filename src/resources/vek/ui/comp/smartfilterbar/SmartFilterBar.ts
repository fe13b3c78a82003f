import "../library";
import Button from "vek/m/Button";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import comparable from "vek/ui/core/format/comparable";
import NavError from "vek/ui/generic/app/navigation/service/NavError";
import SelectionVariant, { type SelectionVariantRecord } from "vek/ui/generic/app/navigation/service/SelectionVariant";
import type Filter from "vek/ui/model/Filter";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import getText from "../getText";
import isDescribed from "../metadata/isDescribed";
import valueHelp from "../metadata/valueHelp";
import type { Link } from "../metadata/valueListOf";
import PersonalizableInfo from "../smartvariants/PersonalizableInfo";
import SmartVariantManagement from "../smartvariants/SmartVariantManagement";
import type FilterField from "./FilterField";
import FilterFields from "./FilterFields";
import filterableProperties from "./filterableProperties";
import LostConditions from "./LostConditions";
import onLateAnnotations from "./onLateAnnotations";

export interface VariantContent {
  selection?: SelectionVariantRecord;
  /** The names of the shown fields. */
  fields?: string[];
  /** Of the fields with conditions, for the day on which the service has them no more. */
  labels?: Record<string, string>;
}

interface SmartFilterBar extends Declared<typeof SmartFilterBar> {
  _oFields: FilterFields;
  _oLost: LostConditions;
  _oChooseButton: Button;
  _oSearchButton: Button;
  _sState: "idle" | "loading" | "ready";
  /** What the app has asked for before there were fields. */
  _aEarlySteps: (() => void)[];
  /** The default variant, while the app hears that there are fields. It is applied right after that. */
  _sAwaitedVariant: string;
  setSmartVariant(management: SmartVariantManagement | string | null): this;
}

const LIVE_DELAY = 300;

/** Filters for an entity type of the default model, made from its metadata and annotations. */
const SmartFilterBar = defineClass("vek.ui.comp.smartfilterbar.SmartFilterBar").extends(
  Control,
  {
    library: "vek.ui.comp",
    properties: {
      /** This or `entitySet` is read once, as soon as there is a model too. */
      entityType: { type: "string", defaultValue: "" },
      entitySet: { type: "string", defaultValue: "" },
      /** With a key, the user can keep variants. */
      persistencyKey: { type: "string", defaultValue: "" },
      /** Searches after each change, without a button. */
      liveMode: { type: "boolean", defaultValue: false },
    },
    aggregations: {
      _parts: { type: "vek.ui.core.Control", visibility: "hidden" },
      _variants: { type: "vek.ui.comp.smartvariants.SmartVariantManagement", multiple: false, visibility: "hidden" },
    },
    associations: {
      // A variant management that stands elsewhere on the page; without it the bar shows its own.
      // Hidden from the type checker, since `getSmartVariant` gives more than an id.
      ...({ smartVariant: { type: "vek.ui.comp.smartvariants.SmartVariantManagement" } } as object),
    },
    events: {
      /** The fields are there. If there is a current variant by now, `afterVariantLoad` follows. */
      initialise: {},
      afterVariantLoad: {},
      /** Asked for by the user, who wants to see the present state, or by the app. */
      search: { parameters: { isUsers: { type: "boolean" } } },
      filterChange: {},
      /** What `retrieveFiltersWithValuesAsText` gives may have changed. */
      assignedFiltersChanged: {},
    },
  },
  {
    init() {
      this._oFields = new FilterFields();
      this._oLost = new LostConditions();
      this._sState = "idle";
      this._aEarlySteps = [];
      this._sAwaitedVariant = "";
      this._oChooseButton = new Button(`${this.getId()}-choose`, { type: "Transparent", press: () => this._choose() });
      this._oSearchButton = new Button(`${this.getId()}-go`, {
        type: "Emphasized",
        press: () => this._searchForUser(),
      });
      for (const button of [this._oChooseButton, this._oSearchButton]) this.addAggregation("_parts", button, true);
      this.attachModelContextChange(this._start, this);
    },

    setEntityType<This>(this: This, name?: string | null): This {
      (this as SmartFilterBar).setProperty("entityType", name)._start();
      return this;
    },

    setEntitySet<This>(this: This, name?: string | null): This {
      (this as SmartFilterBar).setProperty("entitySet", name)._start();
      return this;
    },

    /**
     * Empty, or one group with a filter for each field that has conditions. Like `getDataSuiteFormat` it gives what was
     * applied last: what the user enters counts from the next search on.
     */
    getFilters(): Filter[] {
      return this._oFields.toFilters();
    },

    /** The fields that `getFilters` filters by. */
    getFilteringFields(): { name: string; label: string }[] {
      return this._oFields.filtering.map(({ name, description }) => ({ name, label: description.label }));
    },

    /** The conditions as the JSON text of a selection variant. */
    getDataSuiteFormat(): string {
      const selection = this._oFields.toSelection("appliedRanges");
      selection.setID(this.getCurrentVariantId());
      return selection.toJSONString();
    },

    /** @param replace Otherwise the fields that the text doesn't name keep their conditions. */
    setDataSuiteFormat(text: string, replace = false): void {
      const selection = new SelectionVariant(text);
      const take = () => {
        // It would take the place of what a link asks for.
        const isAwaited = this._sAwaitedVariant && this.getCurrentVariantId() === this._sAwaitedVariant;
        if (isAwaited && !selection.isEmpty()) this.clearVariantSelection();
        if (replace) this._oFields.clear();
        // Those of a view that has been left would get into the next one that is saved.
        if (replace && !this.getCurrentVariantId()) this._oLost = new LostConditions();
        this._oFields.take(selection);
        this._oFields.apply();
        this.invalidate();
        this._onChange();
      };
      if (this._sState === "ready") take();
      else this._aEarlySteps.push(take);
    },

    /** "2 filters: Europe; Name *steel*". Only values of a list say by themselves what they are. */
    retrieveFiltersWithValuesAsText(): string {
      const texts = this._oFields.filled.map((field) =>
        field.hasOnlyNames ? field.getText() : `${field.description.label} ${field.getText()}`,
      );
      if (!texts.length) return getText("FILTER_SUMMARY_NONE");
      return getText(texts.length > 1 ? "FILTER_SUMMARY" : "FILTER_SUMMARY_ONE", [texts.length, texts.join("; ")]);
    },

    /** Whether the conditions that the user sees are those that were searched with. */
    isApplied(): boolean {
      return this._oFields.areApplied;
    },

    addFieldToAdvancedArea(name: string): void {
      this._oFields.show(name);
      this.invalidate();
    },

    /** Marks the fields that are mandatory and empty, or that hold a text which is no condition. */
    validateMandatoryFields(): boolean {
      this._commitFields();
      return this._sState === "ready" && !this._findFaulty();
    },

    /** Fires `search`, unless a field stands against it. */
    search(): boolean {
      this._commitFields();
      return this._searchWithKnown();
    },

    _searchWithKnown(parameters = {}): boolean {
      if (this._sState !== "ready" || this._findFaulty()) return false;
      this.lifetime.cancel("search");
      this._oFields.apply();
      this.fireSearch(parameters);
      return true;
    },

    /** The management itself, not its id; nothing for a bar that keeps no variants. */
    getSmartVariant(): SmartVariantManagement | undefined {
      const given = ElementRegistry.byId(this.getAssociation("smartVariant") as string | null);
      return (given ?? this.getAggregation("_variants") ?? undefined) as SmartVariantManagement | undefined;
    },

    getCurrentVariantId(): string {
      return this.getSmartVariant()?.getCurrentVariantId() ?? "";
    },

    setCurrentVariantId(key: string): void {
      this.getSmartVariant()?.setCurrentVariantId(key);
    },

    clearVariantSelection(): void {
      this.getSmartVariant()?.clearVariantSelection();
    },

    fetchVariant(): VariantContent {
      this._commitFields();
      const { filled, shown } = this._oFields;
      const selection = this._oFields.toSelection("ranges");
      const labels = Object.fromEntries(filled.map(({ name, description }) => [name, description.label]));
      this._oLost.addTo(selection, labels);
      return { selection: selection.toJSONObject(), fields: shown.map(({ name }) => name), labels };
    },

    /** Once it is known what the user has entered. A field that refuses it gets the focus, and the answer is false. */
    async finishEntries(): Promise<boolean> {
      const focused = document.activeElement;
      this._commitFields();
      await Promise.all(this._oFields.shown.flatMap((field) => field.isWaitingFor ?? []));
      if (this.bIsDestroyed) return false;
      const { refused } = this._oFields;
      // Who has gone on meanwhile is left in peace.
      if (document.activeElement === focused) refused?.getControls()[1].focus();
      return !refused;
    },

    applyVariant({ selection, fields, labels = {} }: VariantContent, cause: "init" | "user" | "api" = "api"): void {
      this._oFields.clear();
      if (Array.isArray(fields)) this._oFields.showOnly(fields);
      try {
        const view = new SelectionVariant(selection);
        this._oFields.take(view);
        this._oLost.take(view, labels, (name, range) => this._oFields.canTake(name, range));
      } catch (error) {
        const reason = error instanceof NavError ? error.getErrorCode() : error;
        log.error(`The conditions of a variant can't be read: ${reason}`);
      }
      // Without what it must have, a view can't filter yet.
      if (cause !== "user" || this.getLiveMode() || !this._findFaulty()) this._oFields.apply();
      this._oFields.followLists();
      this.invalidate();
      if (cause !== "init") this.fireFilterChange();
      this.fireAssignedFiltersChanged();
      if (cause === "user") this._searchSoonIfLive();
      const isNews = cause !== "api" || !this._oLost.areTold;
      if (isNews) this._oLost.tell(() => this.getSmartVariant()?.currentVariantSetModified(true));
      if (cause !== "api") this.fireAfterVariantLoad();
    },

    onVariantSaved(): void {
      this.search();
    },

    onLocalizationChanged() {
      for (const field of this._oFields.all) field.followLanguage();
    },

    onBeforeRendering() {
      if (!this.getVisible()) return;
      for (const field of this._oFields.shown) field.getControls();
      this._oSearchButton.setText(getText("FILTER_APPLY")).setVisible(!this.getLiveMode());
      this._showCount();
    },

    async _start(): Promise<void> {
      const model = this.getModel();
      if (this._sState !== "idle" || !isDescribed(model)) return;
      if (!this.getEntityType() && !this.getEntitySet()) return;
      this._sState = "loading";
      try {
        // However long that takes: without the fields, all conditions of the user's view would seem to be gone.
        await model.getMetaModel()._pArrived;
        if (!this.bIsDestroyed) this._createFields(model);
      } catch (error) {
        // The page goes on without filters rather than wait for ever.
        log.error(`${this} has no fields: ${(error as Error)?.message}`);
      }
      if (this.bIsDestroyed) return;
      this.invalidate();
      const variants = this._connectVariants();
      if (variants) variants.attachEventOnce("initialise", this._onReady, this).initialise();
      else this._onReady();
    },

    _createFields(model: ODataModel): void {
      const bar = {
        id: this.getId(),
        model,
        adopt: (control: Control) => this.addAggregation("_parts", control, true),
        onChange: () => this._onUserChange(),
        onTexts: () => this.fireAssignedFiltersChanged(),
        filterFor: ({ name, path }: Link) => this._oFields.all.find((field) => field.name === name)?.filterFor(path),
      };
      const found = filterableProperties(model.getMetaModel(), this.getEntityType(), this.getEntitySet());
      this._oFields.renew(found, bar);
      this.invalidate();
      // They say which values the fields offer, and which fields there are.
      onLateAnnotations(this, model, () => this._createFields(model));
    },

    _connectVariants(): SmartVariantManagement | undefined {
      if (!this.getPersistencyKey()) return undefined;
      if (!this.getSmartVariant())
        this.setAggregation("_variants", new SmartVariantManagement(`${this.getId()}-variants`));
      const info = new PersonalizableInfo({ type: "filterBar", keyName: "persistencyKey", control: this });
      return this.getSmartVariant()?.addPersonalizableControl(this.lifetime.own(info));
    },

    _onReady(): void {
      if (this.bIsDestroyed) return;
      this._sState = "ready";
      // What the app has set wins over the default variant.
      if (this._aEarlySteps.length) this.clearVariantSelection();
      for (const step of this._aEarlySteps.splice(0)) step();
      this.fireAssignedFiltersChanged();
      this._sAwaitedVariant = this.getCurrentVariantId();
      this.fireInitialise();
      this._sAwaitedVariant = "";
    },

    _choose(): void {
      const { all, shown } = this._oFields;
      const entries = all.map(({ name, description }) => ({ key: name, text: description.label }));
      const find = async (search = "") => ({
        entries: entries.filter(({ text }) => comparable(text).includes(comparable(search))),
      });
      valueHelp.open(
        this,
        { find },
        {
          title: getText("FILTER_CHOOSE"),
          chosen: shown.map(({ name }) => name),
          locked: all.filter((field) => field.isMandatory).map(({ name }) => name),
          onConfirm: (names) => {
            const [before, count] = [this._oFields.shown.map(({ name }) => name).join(), this._oFields.filled.length];
            this._oFields.showOnly(names);
            if (this._oFields.shown.map(({ name }) => name).join() === before) return;
            this.invalidate();
            this.getSmartVariant()?.currentVariantSetModified(true);
            if (this._oFields.filled.length !== count) this._onUserChange();
          },
        },
      );
    },

    _onUserChange(): void {
      if (this.getLiveMode()) this._oFields.apply();
      this._onChange();
      this._searchSoonIfLive();
    },

    _onChange(): void {
      this._oFields.followLists();
      this._showCount();
      this.getSmartVariant()?.currentVariantSetModified(true);
      this.fireFilterChange();
      this.fireAssignedFiltersChanged();
    },

    _searchSoonIfLive(): void {
      if (this.getLiveMode()) this.lifetime.start("search", LIVE_DELAY, () => this.search());
    },

    /** What is typed while this waits is not the user's last word. */
    async _searchForUser(): Promise<void> {
      const search = () => this._searchWithKnown({ isUsers: true });
      this._commitFields();
      if (search()) return;
      const focused = document.activeElement;
      if (!(await this.finishEntries()) || search()) return;
      if (document.activeElement === focused) this._findFaulty()?.getControls()[1].focus();
    },

    /** From every field. One that has a use for the key, such as an open list, marks it. */
    onvekenter(event: ControlEvent) {
      const isInField = this._oFields.shown.some((field) => field.getControls()[1] === event.srcControl);
      if (isInField && !event.isMarked()) this._searchForUser();
    },

    /** Takes in what is half typed. */
    _commitFields(): void {
      for (const field of this._oFields.shown) field.commit();
    },

    _findFaulty(): FilterField | undefined {
      return this._oFields.shown.filter((field) => !field.check())[0];
    },

    _showCount(): void {
      const count = this._oFields.filled.length;
      this._oChooseButton.setText(count ? getText("FILTER_CHOOSE_COUNT", [count]) : getText("FILTER_CHOOSE"));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.comp.smartfilterbar.SmartFilterBar": SmartFilterBar;
  }
}

export default SmartFilterBar;
