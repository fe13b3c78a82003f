import type Context from "vek/ui/model/Context";
import type { RequestError } from "vek/ui/model/odata/client/records";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";
import script from "vek.util.script";
import ModelUtil from "../util/ModelUtil";
import Documents from "./Documents";
import type { Failure } from "./records";

interface Attempt {
  /** The document as it was to be saved. */
  wanted: Values;
  /** What went along, by the keys of the document and its items. */
  edits: Record<string, Values>;
}

/** Activations that got no answer. The service may have carried them out; then there is no draft any more. */
export default class LostActivations {
  /** By the draft's path. */
  private readonly attempts = new Map<string, Attempt>();

  constructor(private readonly model: ODataModel) {}

  /** Before an activation leaves. */
  note(draft: Context): void {
    this.attempts.set(draft.getPath(), script.deepCopy({ wanted: draft.getObject(), edits: this.editsOf(draft) }));
  }

  /** It has been answered, or has not even left. */
  forget(draft: Context): void {
    this.attempts.delete(draft.getPath());
  }

  /** Otherwise nobody knows whether it was carried out. What never left fails with an error of its own. */
  isAnswered(failure: Failure | Error): boolean {
    return failure instanceof Error || ![0, 502, 504].includes(Number(failure.response?.statusCode ?? 0));
  }

  has(draft: Context): boolean {
    return this.attempts.has(draft.getPath());
  }

  /** @returns The saved document, if the service has all that the user wants to save, and the draft is gone. */
  async find(draft: Context): Promise<Context | undefined> {
    const { wanted, edits } = this.attempts.get(draft.getPath()) ?? {};
    const present = this.editsOf(draft);
    const hasGone = ([key, edit]: [string, Values]) =>
      Object.entries(edit).every(([name, value]) => name === "__metadata" || script.equal(value, edits?.[key]?.[name]));
    // What was entered since has not been saved with it.
    if (!wanted || !Object.entries(present).every(hasGone)) return undefined;
    const set = ModelUtil.getEntitySetFromContext(draft);
    const [left, failure] = await this.read(draft.getPath());
    if (left || ![404, 410].includes(Number(failure?.statusCode))) return undefined;
    const path = `/${this.model.createKey(set, { ...wanted, IsActiveEntity: true })}`;
    const [stored] = await this.read(path);
    const type = this.model
      .getMetaModel()
      .getODataEntityType(this.model.getMetaModel().getODataEntitySet(set)?.entityType);
    const names: string[] = type.property
      .filter((property: Values) => property["vek:updatable"] !== "false")
      .map(({ name }: Values) => name);
    const isSame = (name: string) => /^(Is|Has)\w+Entity$/.test(name) || script.equal(wanted[name], stored?.[name]);
    if (!stored || !names.every(isSame)) return undefined;
    // They have been stored with it.
    const edited = Object.keys(present).filter((key) => this.model.mChangedEntities[key]);
    if (edited.length) this.model.resetChanges(edited.map((key) => `/${key}`));
    this.forget(draft);
    return this.model.getContext(path);
  }

  /** Those of the document and its items that have yet to be saved. */
  private editsOf(draft: Context): Attempt["edits"] {
    const { mChangedEntities: changes } = this.model;
    const keys = [draft.getPath().slice(1), ...Documents.of(this.model).listEdited(draft.getPath())];
    return Object.fromEntries(keys.flatMap((key) => (changes[key] ? [[key, changes[key]]] : [])));
  }

  private read(path: string): Promise<[Values?, RequestError?]> {
    return new Promise((resolve) =>
      this.model.read(path, {
        success: (entity) => resolve([entity]),
        error: (failure) => resolve([undefined, failure]),
      }),
    );
  }
}
