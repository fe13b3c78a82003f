import unfinished from "vek/ui/base/unfinished";
import script from "vek.util.script";
import sentChanges from "../../../sentChanges";
import type { RequestError } from "../../client/records";
import readMessages from "../../messages/readMessages";
import tellLoss from "../../messages/tellLoss";
import describeEntries from "./describeEntries";
import Helper from "./Helper";
import nameRecord from "./nameRecord";
import type { Entity, Request } from "./records";

/** What users are told of entries that are lost. */
export default class Losses extends Helper {
  /** What the service has refused since the app has gone. A later save may still have brought it there. */
  private readonly refused: { request: Request; failure: RequestError }[] = [];

  /** Somebody else has deleted these entities. */
  enterTexts(keys: readonly string[]): void {
    for (const binding of [...this.model.aBindings])
      if (keys.includes(binding._getResolvedPath()?.split("/")[1] ?? "")) unfinished.leaveValue(binding);
  }

  /** @param place The entity by which the user finds the other. */
  tellGone(key: string, place = key): void {
    const { model, store } = this;
    const name = nameRecord(model, place, store.owners.of(place));
    const entered = Object.entries(model.mChangedEntities[key]).filter(([, value]) => value !== undefined);
    tellLoss(model, key, describeEntries(model, key, Object.fromEntries(entered)), name);
  }

  note(request: Request, failure: RequestError): void {
    if (request.method !== "GET") this.refused.push({ request, failure });
  }

  /** Once all has ended. */
  tell(): void {
    for (const { request, failure } of this.refused.splice(0)) {
      const { key } = request;
      const entries: Entity = { ...request.data };
      const pending: Entity = (key && this.model.mChangedEntities[key]) || {};
      if (key) for (const name in entries) if (!script.equal(entries[name], pending[name])) delete entries[name];
      delete entries.__metadata;
      if (key && request.data && !Object.keys(entries).length) continue;
      const path = key ?? this.endpoint.pathOf(request).slice(1);
      sentChanges.losses.fireEvent("loss", {
        model: this.model,
        entries: describeEntries(this.model, path, entries),
        reason: readMessages.reasonOf(failure),
      });
    }
  }
}
