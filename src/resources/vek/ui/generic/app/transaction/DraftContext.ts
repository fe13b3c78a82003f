/*
 * Answers questions about drafts from a service's metadata: whether an entity set takes part in
 * them, which function import carries out a draft operation, and what makes up a key. Methods that
 * take a context turn it into the name of its entity set and go on with that name. The lookups end
 * in the helpers below the class, which find the set, its type or its draft annotation through the
 * meta model that the constructor stored. Once destroy has dropped that model, the helpers find
 * nothing rather than fail.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import type Context from "vek/ui/model/Context";
import type { EntitySet, EntityType, FunctionImport } from "vek/ui/model/odata/metadata/schema";
import type ODataMetaModel from "vek/ui/model/odata/ODataMetaModel";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";
import ModelUtil from "../util/ModelUtil";
import sideEffects from "./sideEffects";

/**
 * The values double as property names in the draft annotation, where each leads to the name of a
 * function import, so they must match its spelling.
 */
export type DraftOperation = "ValidationFunction" | "PreparationAction" | "ActivationAction" | "EditAction";

interface DraftContext extends Declared<typeof DraftContext> {
  /**
   * Optional because destroy clears it; the helpers read it with `?.` for that reason.
   */
  _oMeta?: ODataMetaModel;
}

const COMMON = "com.vek.vocabularies.Common.v1";

/** What a service's annotations say about drafts. A name that is no entity set counts as one without drafts. */
const DraftContext = defineClass("vek.ui.generic.app.transaction.DraftContext").extends(
  BaseObject,
  {
    // biome-ignore format: a plain list.
    publicMethods: [
      "isDraftEnabled", "isDraftRoot", "hasDraft", "hasDraftRoot", "hasDraftValidationFunction",
      "hasDraftPreparationAction", "isTechnicalKey", "isSemanticKey", "getSemanticKey", "checkUpdateOnChange",
      "getODataDraftFunctionImportName", "hasDraftAdministrativeData", "hasSiblingEntity", "destroy",
      "hasPreserveChanges",
    ],
  },
  {
    // An object returned from a constructor takes the place of the new instance, so callers hold
    // what getInterface gives.
    constructor: function (this: DraftContext, model: ODataModel) {
      if (!model) throw new Error("No model");
      BaseObject.call(this);
      this._oMeta = model.getMetaModel();
      return this.getInterface();
    },

    // True for roots and for the nodes below them, as either annotation will do.
    isDraftEnabled(entitySet: string): boolean {
      return Boolean(draftOf(this, entitySet));
    },

    // True for roots alone: a set with just a DraftNode annotation is draft-enabled but gets false
    // here. Documents relies on the difference when it climbs from an item to its document.
    isDraftRoot(entitySet: string): boolean {
      return Boolean(setOf(this, entitySet)?.[`${COMMON}.DraftRoot`]);
    },

    hasDraft(context: Context): boolean {
      return this.isDraftEnabled(ModelUtil.getEntitySetFromContext(context));
    },

    hasDraftRoot(context: Context): boolean {
      return this.isDraftRoot(ModelUtil.getEntitySetFromContext(context));
    },

    // Null, not undefined, both for a set without drafts and for an operation that the annotation
    // doesn't name. The methods below compare strictly with null.
    getODataDraftFunctionImportName(context: Context, operation: DraftOperation): string | null {
      return draftOf(this, ModelUtil.getEntitySetFromContext(context))?.[operation]?.String || null;
    },

    hasDraftValidationFunction(context: Context): boolean {
      return this.getODataDraftFunctionImportName(context, "ValidationFunction") !== null;
    },

    hasDraftPreparationAction(context: Context): boolean {
      return this.getODataDraftFunctionImportName(context, "PreparationAction") !== null;
    },

    hasPreserveChanges(context: Context): boolean {
      const path = this.getODataDraftFunctionImportName(context, "EditAction");
      const action: FunctionImport | null = path && this._oMeta?.getODataFunctionImport(path);
      return Boolean(action?.parameter?.some(({ name, mode }) => name === "PreserveChanges" && mode === "In"));
    },

    // The key must fit exactly. For a type with the keys ID and IsActiveEntity, ID "7" with
    // IsActiveEntity false passes; a third value or a missing ID fails. An unknown set gives
    // false.
    isTechnicalKey(entitySet: string, key: Values): boolean {
      const names = typeOf(this, entitySet)?.key.propertyRef;
      return names?.length === Object.keys(key).length && names.every(({ name }) => hasValue(key[name]));
    },

    // Further values in the key do no harm here, unlike in isTechnicalKey.
    isSemanticKey(entitySet: string, key: Values): boolean {
      return this.isDraftEnabled(entitySet) && this.getSemanticKey(entitySet).every(({ name }) => hasValue(key[name]));
    },

    // Gives the names in the shape of a type's propertyRef, and an empty list where nothing is
    // annotated.
    getSemanticKey(entitySet: string): { name: string }[] {
      const entries: Values[] = typeOf(this, entitySet)?.[`${COMMON}.SemanticKey`] ?? [];
      return entries.map(({ PropertyPath }) => ({ name: PropertyPath }));
    },

    hasDraftAdministrativeData(entitySet: string): boolean {
      return hasNavigation(this, entitySet, "DraftAdministrativeData");
    },

    hasSiblingEntity(entitySet: string): boolean {
      return hasNavigation(this, entitySet, "SiblingEntity");
    },

    /** Whether the property alone sets off a side effect of the entity set. */
    checkUpdateOnChange(entitySet: string, propertyPath: string): boolean {
      // An effect with two sources doesn't count, even if the property is one of them.
      return sideEffects
        .of(setOf(this, entitySet))
        .some(([, { SourceProperties: sources }]) => sources?.length === 1 && sources[0].PropertyPath === propertyPath);
    },

    destroy(): void {
      this._oMeta = undefined;
    },
  },
);

/**
 * A missing name is a mistake of the caller and throws, while an unknown one gives undefined.
 */
function setOf({ _oMeta: meta }: DraftContext, name: string): EntitySet | undefined {
  if (!name) throw new Error("No entity set");
  return meta?.getODataEntitySet(name) ?? undefined;
}

function typeOf(drafts: DraftContext, name: string): EntityType | undefined {
  const set = setOf(drafts, name);
  return set && drafts._oMeta?.getODataEntityType(set.entityType);
}

/**
 * The root annotation wins if a set has both, so the operations are then read from it.
 */
function draftOf(drafts: DraftContext, name: string): Values | undefined {
  const set = setOf(drafts, name);
  return set?.[`${COMMON}.DraftRoot`] ?? set?.[`${COMMON}.DraftNode`];
}

const hasNavigation = (drafts: DraftContext, entitySet: string, wanted: string) =>
  Boolean(typeOf(drafts, entitySet)?.navigationProperty?.some(({ name }) => name === wanted));

/** The key of every draft has `IsActiveEntity` false. */
const hasValue = (value: unknown) => Boolean(value) || value === false;

declare global {
  interface VekTypes {
    "vek.ui.generic.app.transaction.DraftContext": DraftContext;
  }
}

export default DraftContext;
