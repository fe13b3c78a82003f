import type Binding from "vek/ui/model/Binding";
import type ListBinding from "vek/ui/model/ListBinding";
import type { BindingInfo, StoredBindingInfo } from "../bindingInfo";
import ManagedObject from "../ManagedObject";
import formerRecords from "./formerRecords";

/** Where the name's getter gives a list of objects, a list is bound. */
export type BindingOf<This, Name extends string> =
  This extends Record<`get${Capitalize<Name>}`, () => infer Bound>
    ? 0 extends 1 & Bound // any
      ? Binding
      : Bound extends { getMetadata(): unknown }[]
        ? ListBinding
        : Binding
    : Binding;

export interface GetBinding {
  <This, Name extends string>(this: This, name: Name): BindingOf<This, Name> | undefined;
  <Kind extends Binding = Binding>(this: ManagedObject, name: string): Kind | undefined;
}

/** What the bindings of properties and of aggregations have in common. */
const bindings = {
  /** The binding info that a setting's value is or spells; for a text without one, the text unescaped or nothing. */
  extractBindingInfo(this: ManagedObject, value: unknown, scope?: object): BindingInfo | string | undefined {
    if (typeof value === "string") return ManagedObject.bindingParser(value, scope, true);
    if (!value || typeof value !== "object") return undefined;
    const record = value as BindingInfo;
    if (record.peltoobject) {
      delete record.peltoobject;
      return undefined;
    }
    if ((record.path === undefined || record.path === null) && !record.parts) return undefined;
    if (record.template) record.template = ManagedObject.create(record.template, undefined, scope);
    return record;
  },

  isBinding(this: ManagedObject, value: unknown, _key?: string): boolean {
    return typeof this.extractBindingInfo(value) === "object";
  },

  /** True from the bind call on, also while the binding waits for its model. */
  isBound(this: ManagedObject, name: string): boolean {
    return this._mBindingInfos !== undefined && name in this._mBindingInfos;
  },

  getBindingInfo(this: ManagedObject, name: string): StoredBindingInfo | undefined {
    return this._mBindingInfos?.[name];
  },

  getBinding: function (this: ManagedObject, name: string) {
    return this._mBindingInfos?.[name]?.binding;
  } as GetBinding,

  getBindingPath(this: ManagedObject, name: string): string | undefined {
    const info = this._mBindingInfos?.[name];
    return info?.path ?? info?.parts?.[0]?.path;
  },

  /** Ends a record's binding, but leaves it there to be read. */
  _endBinding(this: ManagedObject, info: StoredBindingInfo): void {
    formerRecords.forget(info);
    info.binding?.destroy();
  },

  _dropBinding(this: ManagedObject, info: StoredBindingInfo): void {
    this._endBinding(info);
    info.binding = undefined;
  },

  /** Phase 1 tells the object's own models of a new language; phase 2 its types, and formats the values again. */
  _handleLocalizationChange(this: ManagedObject, phase: number): void {
    if (phase === 1) {
      for (const model of Object.values(this.oModels)) tell(model);
      return;
    }
    for (const info of Object.values(this.mBindingInfos)) {
      if (!info.parts) continue;
      const running = info.binding ? [info.binding, ...(info.binding.getBindings?.() ?? [])] : [];
      const declared = [info, ...info.parts].map(({ type }) => type);
      for (const type of new Set([...declared, ...running.map((binding) => binding.getType())])) tell(type);
      if (info.binding) info.modelChangeHandler?.();
    }
  },
};

function tell(listener?: object | null): void {
  (listener as { _handleLocalizationChange?(): void } | undefined)?._handleLocalizationChange?.();
}

export default bindings;
