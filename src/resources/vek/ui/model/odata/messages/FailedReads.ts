import type Message from "vek/ui/core/message/Message";
import type Model from "../../Model";
import type Notices from "./Notices";

/** Users are told why something could not be read as long as anything in use is missing for that. */
export default class FailedReads<Failure extends object> {
  /** By failure: what users are told of it. */
  private reasons = new Map<Failure, readonly string[]>();

  constructor(
    private readonly model: Model,
    private readonly notices: Notices,
    private readonly reasonsOf: (failure: Failure) => readonly string[],
  ) {}

  /** A binding has had an answer, or none. @param failure Why it has brought nothing. */
  note(failure?: Failure): void {
    this.notices.endWithForms();
    const former = this.reasons;
    if (!failure && !former.size) return;
    const failures = new Set([failure, ...this.model.aBindings.map(({ _oArrival }) => _oArrival?.failure as Failure)]);
    // Hundreds of lists may have failed, each with an answer of its own.
    this.reasons = new Map();
    for (const one of failures) if (one) this.reasons.set(one, former.get(one) ?? this.reasonsOf(one));
    const left = new Set([...this.reasons.values()].flat());
    this.forget([...former.values()].flat().filter((reason) => !left.has(reason)));
  }

  forget(reasons: readonly unknown[]): void {
    if (!reasons.length) return;
    const manager = vek.ui.getCore().getMessageManager();
    const isOwn = (one: Message) =>
      one.processor === this.model && one.technical && !one.persistent && !this.notices.has(one);
    // A record's name may stand before it.
    const tells = (text = "") => reasons.some((reason) => text === reason || text.endsWith(`: ${reason}`));
    manager.removeMessages(manager.aMessages.filter((one) => isOwn(one) && tells(one.message)));
  }
}
