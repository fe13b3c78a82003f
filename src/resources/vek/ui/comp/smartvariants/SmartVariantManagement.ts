import "../library";
import Button from "vek/m/Button";
import HBox from "vek/m/HBox";
import List from "vek/m/List";
import MessageBox from "vek/m/MessageBox";
import ResponsivePopover from "vek/m/ResponsivePopover";
import StandardListItem from "vek/m/StandardListItem";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import Component from "vek/ui/core/Component";
import Control from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import Device from "vek/ui/Device";
import equal from "vek/ui/util/equal";
import dom from "vek.util.dom";
import log from "vek.util.log";
import objects from "vek.util.objects";
import getText from "../getText";
import mergeContent from "./mergeContent";
import VariantStore, { type Variant } from "./VariantStore";
import variantDialogs, { type Listed } from "./variantDialogs";

export interface Personalizable extends Control {
  /** Nothing if there is nothing to store. */
  fetchVariant(): object | undefined;
  /** Before the user saves: false, with the focus there, if something that has been entered can't be stored. */
  finishEntries?(): Promise<boolean>;
  /** @param cause "init" for the default variant at the start, "user" for a choice, "api" for the app's own call. */
  applyVariant?(content: object, cause: "init" | "user" | "api"): void;
  /** For states that can't be merged part by part: `theirs` was stored elsewhere since `former` was read or stored. */
  mergeVariant?(former: object, own: object, theirs: object): object;
  /** The state has a name now, under which nobody may see anything else. */
  onVariantSaved?(): void;
}

interface SmartVariantManagement extends Declared<typeof SmartVariantManagement> {
  _oButton: Button;
  /** The control's state before any variant was applied. */
  _oStandard?: object;
  _sCurrentKey: string;
  /** The current variant as it was last read or stored. */
  _oCurrent?: Variant;
  _bModified: boolean;
  /** Whether the last attempt to store went well. */
  _bStored: boolean;
}

/** Keeps named states of a control on the device, and lets the user choose, save, rename and delete them. */
const SmartVariantManagement = defineClass("vek.ui.comp.smartvariants.SmartVariantManagement").extends(
  Control,
  {
    library: "vek.ui.comp",
    aggregations: {
      /** The variants are those of the first. */
      personalizableControls: {
        type: "vek.ui.comp.smartvariants.PersonalizableInfo",
        singularName: "personalizableControl",
      },
      _button: { type: "vek.m.Button", multiple: false, visibility: "hidden" },
    },
    events: {
      initialise: { parameters: { variantKeys: { type: "string[]" } } },
      /** Firing it stores the control's state. */
      save: {
        parameters: {
          name: { type: "string" },
          key: { type: "string" },
          overwrite: { type: "boolean" },
          def: { type: "boolean" },
          global: { type: "boolean" },
        },
      },
      /** Firing it carries the changes out. */
      manage: { parameters: { deleted: { type: "string[]" }, renamed: { type: "object[]" }, def: { type: "string" } } },
    },
  },
  {
    init() {
      this._sCurrentKey = "";
      this._bModified = false;
      this._oButton = new Button(`${this.getId()}-button`, {
        type: "Transparent",
        icon: "vek-icon://slim-arrow-down",
        iconFirst: false,
        press: () => this._openList(),
      });
      this.setAggregation("_button", this._oButton, true);
      this.attachSave(this._onSave, this).attachManage(this._onManage, this);
      // Another window may have given the current variant another name.
      this.lifetime.listen(window, "storage", () => this.invalidate());
    },

    /** Once the caller has ended: notes the standard variant, fires `initialise`, and applies the default variant. */
    initialise(): void {
      queueMicrotask(() => {
        if (this.bIsDestroyed) return;
        this._oStandard = this._getControl()?.fetchVariant();
        const { variants, defaultKey } = this._getStore().read();
        const initial = variants.find(({ key }) => key === defaultKey);
        this._setCurrent(initial);
        this.fireInitialise({ variantKeys: variants.map(({ key }) => key) });
        if (initial && this._sCurrentKey === initial.key) this._apply(initial, "init");
      });
    },

    getVariantContent<Content = object>(_control: Control | null, key: string): Content | null {
      return (this._getStore().find(key)?.content as Content) ?? null;
    },

    getVariantsInfo(callback: (variants: { key: string; text: string }[]) => void): void {
      const { variants } = this._getStore().read();
      callback(variants.map(({ key, name }) => ({ key, text: name })));
    },

    /** Empty for the standard variant. */
    getCurrentVariantId(): string {
      return this._sCurrentKey;
    },

    /** Applies the variant; an unknown key stands for the standard. */
    setCurrentVariantId(key: string): void {
      this._apply(this._getStore().find(key), "api");
    },

    /** Shows the standard variant's name, and leaves the control as it is. */
    clearVariantSelection(): void {
      this._setCurrent(undefined);
    },

    currentVariantGetModified(): boolean {
      return this._bModified;
    },

    currentVariantSetModified(isModified: boolean): void {
      if (isModified !== this._bModified) this.invalidate();
      this._bModified = isModified;
    },

    getFocusDomRef(): HTMLElement | null {
      return this._oButton.getFocusDomRef();
    },

    onBeforeRendering() {
      // One that was deleted elsewhere is still what the user is working with.
      const current = this._getStore().find(this._sCurrentKey) ?? this._oCurrent;
      const name = current?.name ?? getText("VARIANT_STANDARD");
      this._oButton.setText(this._bModified ? `${name} *` : name).setTooltip(getText("VARIANT_CHOOSE"));
    },

    _getControl(): Personalizable | undefined {
      return ElementRegistry.byId(this.getPersonalizableControls()[0]?.getControl()) as Personalizable | undefined;
    },

    _getStore(): VariantStore {
      const [info] = this.getPersonalizableControls();
      const control = this._getControl();
      const app = control && Component.getOwnerComponentFor<Component>(control);
      return new VariantStore([
        objects.getObject("vek.brelm.Container")?.getUser?.().getId() ?? "",
        app?.getManifestEntry("/vek.app/id") ?? app?.getMetadata().getName() ?? "",
        info?.getType(),
        control?.getProperty(info.getKeyName()),
      ]);
    },

    _getListed(): (Listed | Variant)[] {
      const stored = this._getStore().read().variants;
      return [{ key: "", name: getText("VARIANT_STANDARD") }, ...stored.sort((a, b) => a.name.localeCompare(b.name))];
    },

    _setCurrent(variant: Variant | undefined): void {
      this._sCurrentKey = variant?.key ?? "";
      this._oCurrent = variant;
      this._bModified = false;
      this.invalidate();
    },

    _apply(variant: Variant | undefined, cause: "init" | "user" | "api"): void {
      const content = variant?.content ?? this._oStandard;
      this._setCurrent(variant);
      if (content) this._getControl()?.applyVariant?.(content, cause);
    },

    _openList(): void {
      const visit = this.lifetime.renew("list");
      const [variants, key] = [this._getListed(), this._sCurrentKey];
      let next: (() => void) | undefined;
      const closeThen = (step: () => void) => () => {
        next = step;
        popover.close();
      };
      const rows = variants.map((one) =>
        new StandardListItem({ type: "Active", selected: one.key === key }).setTitle(one.name),
      );
      const list = new List({ mode: "SingleSelectMaster", showSeparators: "None", items: rows });
      // The current variant can be chosen again, which takes its changes back.
      const choose = closeThen(() => {
        // One that has been deleted elsewhere since the list was opened is what the user wants to see all the same.
        const listed = variants.find((one): one is Variant => one.key === chosen && "content" in one);
        this._apply(this._getStore().find(chosen) ?? listed, "user");
      });
      let chosen = key;
      list.attachItemPress(choose).attachSelectionChange(() => {
        chosen = variants[rows.findIndex((row) => row.getSelected())].key;
        choose();
      });
      const whenReady = (step: () => void) => async () => {
        const isReady = await (this._getControl()?.finishEntries?.() ?? true);
        // Meanwhile the user may have chosen another one.
        if (isReady && !this.bIsDestroyed && this._sCurrentKey === key) step();
      };
      const save = () => this.fireSave({ key, overwrite: true });
      const names = () => this._getListed().map(({ name }) => name);
      const saveAs = () =>
        variantDialogs.saveAs(this, names, (name, def) => this.fireSave({ name, def, overwrite: false })._bStored);
      const button = (textKey: string, visible: boolean, step: () => void) =>
        new Button({ text: getText(textKey), type: "Transparent", visible, press: closeThen(step) });
      const actions = [
        button("VARIANT_SAVE", Boolean(key) && this._bModified, whenReady(save)),
        button("VARIANT_SAVE_AS", true, whenReady(saveAs)),
        button("VARIANT_MANAGE", variants.length > 1, () => {
          const { defaultKey } = this._getStore().read();
          variantDialogs.manage(this, variants, defaultKey, (changes) => this.fireManage(changes)._bStored);
        }),
      ];
      const popover: ResponsivePopover = new ResponsivePopover({
        title: getText("VARIANT_LIST_TITLE"),
        placement: "VerticalPreferredBottom",
        contentWidth: Device.system.phone ? undefined : "20rem",
        horizontalScrolling: false,
        initialFocus: rows.find((row) => row.getSelected()),
        content: [list, new HBox({ renderType: "Bare", items: actions }).addStyleClass("vekUiCompVariantActions")],
        afterClose: () => {
          visit.end();
          next?.();
        },
      });
      dom.syncStyleClass("vekUiSizeCompact", this, visit.own(popover)).openBy(this._oButton);
    },

    _onSave(event: VekEvent): void {
      const { name, key, overwrite, def } = event.getParameters();
      const control = this._getControl();
      const own = control?.fetchVariant();
      this._bStored = false;
      if (!control || !own) return;
      this._store((store) => {
        const known = overwrite && key === this._sCurrentKey ? this._oCurrent : undefined;
        const stored = known && store.find(key);
        const merge = control.mergeVariant?.bind(control) ?? (mergeContent as typeof control.mergeVariant & {});
        const content = stored ? merge(known.content, own, stored.content) : own;
        // One that was deleted elsewhere comes back under its name.
        const given = { key: overwrite && key, name: name ?? stored?.name ?? known?.name, content, isDefault: def };
        this._setCurrent(store.find(store.save(given)));
        if (!equal(content, own)) control.applyVariant?.(content, "api");
      });
      if (this._bStored) control.onVariantSaved?.();
    },

    _onManage(event: VekEvent): void {
      this._store((store) => {
        store.manage(event.getParameters());
        this.invalidate();
        if (!this._sCurrentKey || store.find(this._sCurrentKey)) return;
        // The control keeps the state of the deleted variant, which is not the standard's.
        this._setCurrent(undefined);
        this._bModified = true;
      });
    },

    _store(write: (store: VariantStore) => void): void {
      this._bStored = false;
      try {
        write(this._getStore());
        this._bStored = true;
      } catch (error) {
        if (!(error instanceof DOMException)) throw error;
        log.error(`A variant could not be stored: ${error}`);
        MessageBox.error(getText("VARIANT_NOT_STORED"));
      }
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.comp.smartvariants.SmartVariantManagement": SmartVariantManagement;
  }
}

export default SmartVariantManagement;
