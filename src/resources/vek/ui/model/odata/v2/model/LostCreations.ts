import Message from "vek/ui/core/message/Message";
import script from "vek.util.script";
import Filter from "../../../Filter";
import conversion from "../../../type/conversion";
import type { Value } from "../../../types";
import type { RequestError } from "../../client/records";
import type ODataModel from "../ODataModel";
import describeEntries from "./describeEntries";
import hasValue from "./hasValue";
import type { Creation, Entity, Request, Response } from "./records";

/**
 * Drafts whose creation has ended without the service's word. It may have created them all the same, and would then
 * refuse to do so again, with all that is saved together with them. So it is asked before they are sent anew. Only a
 * key that the application has given tells which entity is meant.
 */
export default class LostCreations {
  /** By temporary key: what was sent. */
  private readonly attempts = new Map<string, Request[]>();
  private readonly found = new Set<string>();
  private readonly searches = new Map<string, Promise<string | undefined>>();
  /** Drafts that the service has stored without a word about where. */
  private readonly stored = new Set<string>();

  /**
   * @param take Makes the draft the entity that has come of it.
   * @param drop Gives up the edits that were made since.
   */
  constructor(
    private readonly model: ODataModel,
    private readonly take: (request: Request, entity: Entity, response: Response) => void,
    private readonly drop: (key: string) => Entity | undefined,
  ) {}

  has(key: string): boolean {
    return this.attempts.has(key);
  }

  hasFound(key: string): boolean {
    return this.found.has(key);
  }

  /** After the creation of a draft has failed. */
  note(request: Request, { statusCode }: RequestError): void {
    const isRefused = Number(statusCode) >= 400 && Number(statusCode) < 500;
    const key = request.key as string;
    const earlier = this.attempts.get(key) ?? [];
    if (isRefused || earlier.some(({ data }) => script.equal(data, request.data))) return;
    this.attempts.set(key, [...earlier, request]);
  }

  /** Whether the draft must neither be sent again nor be changed, since nobody knows its entity. */
  isStored(key: string): boolean {
    return this.stored.has(key);
  }

  /** After an answer that tells neither the entity nor its address. If it can't be found, the user is told. */
  async findStored(request: Request): Promise<boolean> {
    const key = request.key as string;
    this.attempts.set(key, [request]);
    if (await this.find(key)) return true;
    this.attempts.delete(key);
    this.stored.add(key);
    const edits = Object.entries(this.drop(key) ?? {}).filter(
      ([name, value]) => name !== "__metadata" && !script.equal(value, request.data[name]),
    );
    const lost = edits.length ? describeEntries(this.model, key, Object.fromEntries(edits)) : "";
    const message = [
      conversion.text("MODEL_CREATED_SOMEWHERE"),
      ...(lost ? [conversion.text("MODEL_NOT_SAVED", lost)] : []),
    ].join(" ");
    const info = { message, processor: this.model, type: lost ? "Error" : "Warning", persistent: true };
    vek.ui.getCore().getMessageManager().addMessages(new Message(info));
    return false;
  }

  /** Gives the key under which the service has stored the draft, or nothing. */
  find(key: string): Promise<string | undefined> {
    const search = this.searches.get(key) ?? this.search(key).finally(() => this.searches.delete(key));
    this.searches.set(key, search);
    return search;
  }

  private async search(key: string): Promise<string | undefined> {
    for (const request of this.attempts.get(key) ?? []) {
      const created: Creation | undefined = this.model.oData[key]?.__metadata?.created;
      const found = created && (await this.read(created, request.data));
      // It may have been given up meanwhile.
      if (!found || !this.model.oData[key]) continue;
      this.attempts.delete(key);
      this.found.add(key);
      this.take(request, found.entity, found.response);
      return this.model._getKey(found.entity);
    }
    return undefined;
  }

  /** By a filter: for an entity that isn't there, its own address would give a failure, of which the user may be told. */
  private read({ key: path }: Creation, sent: Entity): Promise<{ entity: Entity; response: Response } | undefined> {
    const type = this.model.oMetadata._getEntityTypeByPath(`/${path}`);
    const keys = type?.key.propertyRef.map(({ name }) => name) ?? [];
    const given = type?.property.filter(({ name, type }) => type.startsWith("Edm.") && !isEmpty(sent[name])) ?? [];
    const others = given.filter(({ name }) => !keys.includes(name));
    // By its key alone, it could be somebody else's entity.
    if (!others.length || given.length - others.length < keys.length) return Promise.resolve(undefined);
    const filters = keys.map((name) => new Filter(name, "EQ", sent[name]));
    return new Promise((resolve) => {
      const success = (data: Value, response: Response) => {
        const [entity] = data.results;
        const isIt = entity && others.every(({ name }) => hasValue(this.model.oMetadata, entity, name, sent[name]));
        resolve(isIt ? { entity, response: { ...response, data: entity } } : undefined);
      };
      this.model.read(`/${path}`, { filters, success, error: () => resolve(undefined), isForSave: true });
    });
  }
}

/** The service may put another value in its place. */
const isEmpty = (value: Value): boolean => value === undefined || value === null || value === "";
