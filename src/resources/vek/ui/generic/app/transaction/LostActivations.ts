import type Context from "vek/ui/model/Context";
import type { RequestError } from "vek/ui/model/odata/client/records";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";
import script from "vek.util.script";
import ModelUtil from "../util/ModelUtil";
import Documents from "./Documents";
import type { Failure } from "./records";

/** Activations that got no answer. The service may have carried them out; then there is no draft any more. */
export default class LostActivations {
  /** By the draft's path: what was to be saved. */
  private readonly drafts = new Map<string, Values>();

  constructor(private readonly model: ODataModel) {}

  /** Before an activation leaves. */
  note(draft: Context): void {
    this.drafts.set(draft.getPath(), script.deepCopy(draft.getObject()));
  }

  /** It has been answered, or has not even left. */
  forget(draft: Context): void {
    this.drafts.delete(draft.getPath());
  }

  /** Otherwise nobody knows whether it was carried out. What never left fails with an error of its own. */
  isAnswered(failure: Failure | Error): boolean {
    return failure instanceof Error || ![0, 502, 504].includes(Number(failure.response?.statusCode ?? 0));
  }

  has(draft: Context): boolean {
    return this.drafts.has(draft.getPath());
  }

  /** @returns The saved document, if the service has it as it was to be saved, and the draft is gone. */
  async find(draft: Context): Promise<Context | undefined> {
    const wanted = this.drafts.get(draft.getPath());
    const set = ModelUtil.getEntitySetFromContext(draft);
    const [left, failure] = await this.read(draft.getPath());
    if (!wanted || left || ![404, 410].includes(Number(failure?.statusCode))) return undefined;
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
    const items = Documents.of(this.model).listEdited(draft.getPath());
    const edited = [draft.getPath(), ...items.map((key) => `/${key}`)].filter(
      (one) => this.model.mChangedEntities[one.slice(1)],
    );
    if (edited.length) this.model.resetChanges(edited);
    this.forget(draft);
    return this.model.getContext(path);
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
