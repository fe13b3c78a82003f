import Message from "vek/ui/core/message/Message";
import conversion from "../../../type/conversion";
import type { Value } from "../../../types";
import type { RequestError } from "../../client/records";
import type ODataModel from "../ODataModel";
import type { Entity, Request } from "./records";

const CHANGED_OR_GONE = [404, 410, 412];

/**
 * Edits that were refused since somebody else has changed or deleted their entity. It is read again, so that the next
 * save goes with its new ETag. What is gone would have all saves of its change set refused, and loses its edit.
 */
export default class Conflicts {
  /** By key: the reads under way. */
  private readonly reads = new Map<string, Promise<void>>();

  /** @param onGone Takes the entity out of the model, with its edit. */
  constructor(
    private readonly model: ODataModel,
    private readonly onGone: (key: string) => void,
  ) {}

  /** For saves, which would run into the same conflicts before these are resolved. */
  get resolving(): Promise<void>[] {
    return [...this.reads.values()];
  }

  /** The answer to a refused change set doesn't tell whose entity is meant, so this is called for each. */
  examine({ key }: Request, { statusCode, isOfBatch }: RequestError): void {
    const change = key && this.model.mChangedEntities[key];
    if (!change || change.__metadata?.created || this.reads.has(key)) return;
    if (isOfBatch || !CHANGED_OR_GONE.includes(Number(statusCode))) return;
    const read = new Promise<void>((resolve) => {
      const error = (failure: RequestError) => {
        if (!failure.isOfBatch && [404, 410].includes(Number(failure.statusCode))) this.giveUp(key);
        resolve();
      };
      this.model.read(`/${key}`, { success: () => resolve(), error });
    });
    this.reads.set(key, read);
    read.then(() => this.reads.delete(key));
  }

  private giveUp(key: string): void {
    const change: Entity | undefined = this.model.mChangedEntities[key];
    if (change) {
      const message = conversion.text("MODEL_CHANGES_LOST", this.describe(key, change));
      const info = { message, processor: this.model, type: "Error", persistent: true };
      vek.ui.getCore().getMessageManager().addMessages(new Message(info));
    }
    this.onGone(key);
  }

  private describe(key: string, { __metadata: _, ...members }: Entity): string {
    const describe = ([name, value]: [string, Value]) => {
      const label: string = this.model.getProperty(`/${key}/${name}/#@vek:label`) || name;
      return typeof value === "object" ? label : `${label} "${value}"`;
    };
    return Object.entries(members).map(describe).join(", ");
  }
}
