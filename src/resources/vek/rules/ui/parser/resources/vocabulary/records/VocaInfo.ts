/*
 * Keeps one vocabulary's identity, its flags and a slot for each kind of record. The constructor
 * normalises the stored flags through `fields` and leaves the record slots null, so code that
 * reads one must be ready for null.
 */
import type { ObjectInfo } from "./dataObjects";
import fields, { type Digit, type Scope } from "./fields";
import type { ActionInfo, OutputInfo } from "./results";
import type { AdvancedFunctionInfo, AliasInfo, TermInfo, ValueListInfo } from "./words";

/** What a vocabulary sees of one kind of record, by name; null until first asked for. */
type View<One> = Record<string, One> | null;

class VocaInfo {
  id: string;
  name: string;
  suffix?: string | null;
  isWritable: boolean;
  objects: View<ObjectInfo>;
  actions: View<ActionInfo>;
  outputs: View<OutputInfo>;
  aliases: View<AliasInfo>;
  valueLists: View<ValueListInfo>;
  terms: View<TermInfo>;
  advancedFunctions: View<AdvancedFunctionInfo>;
  scope: Scope;
  isPrivate: boolean;
  isValueListConverted: boolean;
  vocaPackage?: string;
  vocaShortName?: string;
  versionId?: string | null;

  constructor(
    id: string,
    name: string,
    suffix?: string | null,
    scope?: Scope,
    isWritable?: Digit,
    isPrivate?: Digit,
    isValueListConverted?: Digit,
    vocaPackage?: string,
    vocaShortName?: string,
    versionId?: string | null,
  ) {
    this.id = id;
    this.name = name;
    this.suffix = suffix;
    // Only "1", 1 and true make it writable; null or an omitted flag means read-only.
    this.isWritable = fields.getIsWritable(isWritable);
    this.objects = null;
    this.actions = null;
    this.outputs = null;
    this.aliases = null;
    this.valueLists = null;
    this.terms = null;
    this.advancedFunctions = null;
    // With a null flag, any scope but the global one gives way to the vocabulary's own name.
    this.scope = fields.getScope(scope, isPrivate, name);
    // Reads the scope as passed, not `this.scope`: PUBLIC with a null flag is not private, though
    // the line above has replaced that scope.
    this.isPrivate = fields.getIsPrivate(scope, isPrivate);
    this.isValueListConverted = fields.getIsValueListConverted(isValueListConverted);
    this.vocaPackage = vocaPackage;
    this.vocaShortName = vocaShortName;
    this.versionId = versionId;
  }
}

export default VocaInfo;
