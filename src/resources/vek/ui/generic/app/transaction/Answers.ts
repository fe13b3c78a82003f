import type { VekEvent } from "vek/ui/base/Event";
import type Message from "vek/ui/core/message/Message";
import type { RequestError } from "vek/ui/model/odata/client/records";
import readMessages from "vek/ui/model/odata/messages/readMessages";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import Documents from "./Documents";
import type Turn from "./Turn";

export interface Refusal {
  /** Of the document, if it is known. */
  root?: string;
  /** Of the entity itself. */
  key?: string;
  error: RequestError;
}

/** What the service has said to the changes that a submit took along. */
export default class Answers {
  /** One for each change set, since that is refused as a whole. */
  readonly refusals: Refusal[] = [];
  /** Those that came with a success, and are about data. */
  readonly warnings: Message[] = [];
  /** About what the service has refused, for the fields concerned. */
  private readonly remarks: Message[] = [];
  readonly documents: Documents;

  constructor(
    readonly model: ODataModel,
    private readonly turn: Turn,
  ) {
    this.documents = Documents.of(model);
    const listen = (id: string, handler: (event: VekEvent) => void) => {
      model.attachEvent(id, handler);
      turn.lifetime.own(() => model.detachEvent(id, handler));
    };
    listen("requestFailed", (event) => this.noteRefusal(event));
    listen("requestCompleted", (event) => this.noteWarnings(event));
    listen("messageChange", (event) => {
      const news: Message[] = event.getParameter("newMessages") ?? [];
      this.remarks.push(...news.filter(({ technical, persistent }) => technical && !persistent));
    });
  }

  hasRefused(key: string): boolean {
    const root = this.documents.rootOf(key);
    return Boolean(root) && this.refusals.some((refusal) => refusal.root === root);
  }

  /** What the service has said of single values beside the main reason. */
  detailsOf(error: RequestError): Message[] {
    const [reason, ...details] = readMessages.reasonsOf(error);
    // The record's name may stand before it.
    const says = (message: string, text?: string) => Boolean(text) && message.endsWith(String(text));
    return this.remarks.filter(
      ({ message = "" }) => !says(message, reason) && details.some((detail) => says(message, detail)),
    );
  }

  /** Whether the main reason is but the first of several, and no word about them all. */
  isFirstOfSeveral(error: RequestError): boolean {
    const [reason, ...details] = readMessages.reasonsOf(error);
    return details.includes(reason) && details.some((detail) => detail !== reason);
  }

  /** The document that a message is about. */
  readonly rootIn = (target = ""): string | undefined => {
    const key = this.documents.keyAt(target);
    return key && this.documents.rootOf(key);
  };

  private noteRefusal(event: VekEvent): void {
    const { url, method, response: error } = event.getParameters();
    if (method === "GET") return;
    const target = this.model.oMessageParser?._createTarget?.("", { url, method, response: error });
    const [root, key] = [this.rootIn(target), target && this.documents.keyAt(target)];
    const known = this.refusals.find((refusal) => Boolean(error.headers) && refusal.error.headers === error.headers);
    // The service may mean any of them.
    if (known?.key && known.key !== key) known.key = known.root === root ? root : undefined;
    if (!known && this.turn.concerns(root)) this.refusals.push({ root, key, error });
  }

  private noteWarnings(event: VekEvent): void {
    const { url, method, success, response } = event.getParameters();
    if (method === "GET" || !success) return;
    const messages = this.model.oMessageParser?._parseHeader?.({ url, method, response }) ?? [];
    const isOwn = (target?: string) => this.turn.concerns(this.rootIn(target));
    this.warnings.push(
      ...messages.filter(({ type, persistent, target }) => type === "Warning" && !persistent && isOwn(target)),
    );
  }
}
