import type { VekEvent } from "vek/ui/base/Event";
import readAgain from "vek/ui/core/util/readAgain";
import type ListBinding from "vek/ui/model/ListBinding";
import type Lifetime from "vek/ui/util/Lifetime";

export interface ItemsState {
  /** "waiting" only until the first answer: during later reads the card keeps what it shows. */
  outcome: "waiting" | "read" | "failed" | "forbidden";
  shown: number;
  total: number;
}

const FORBIDDEN = 403;

/** Follows the reads of a card's list binding, and tells how they stand. */
export default class ItemsWatch {
  private binding: (ListBinding & { bPendingRequest?: boolean }) | undefined;
  private outcome: ItemsState["outcome"] = "waiting";

  constructor(
    private readonly lifetime: Lifetime,
    private readonly report: (state: ItemsState) => void,
  ) {}

  /** Takes the place of the former binding. Reports at once, also for the same one again. */
  follow(binding: ListBinding | undefined): void {
    if (binding && binding !== this.binding) this.listen(binding);
    this.check();
  }

  readAgain(): void {
    this.outcome = "waiting";
    this.check();
    readAgain(this.binding)?.();
  }

  private listen(binding: ListBinding): void {
    this.binding = binding;
    const listening = this.lifetime.renew("items");
    const checkSoon = () => listening.start("check", 0, () => this.check());
    const onReceived = (event: VekEvent) => {
      // A read that was given up for a newer one ends without data too.
      const isForbidden = Number(event.getParameter("error")?.statusCode) === FORBIDDEN;
      const failure = isForbidden ? "forbidden" : "failed";
      if (!event.getParameter("data")) return listening.start("failure", 0, () => this.settle(failure));
      listening.cancel("failure");
      return this.settle("read");
    };
    const model = binding.getModel();
    // The total may come in an answer of its own, of which the binding says nothing.
    model.attachEvent("requestCompleted", checkSoon);
    binding.attachEvent("dataReceived", onReceived);
    listening.own(() => model.detachEvent("requestCompleted", checkSoon));
    listening.own(() => binding.detachEvent("dataReceived", onReceived));
    if (binding.getCurrentContexts().length) this.outcome = "read";
  }

  private settle(outcome: ItemsState["outcome"]): void {
    if (outcome !== "read" && this.binding?.bPendingRequest) return;
    this.outcome = outcome;
    this.check();
  }

  private check(): void {
    const { binding, outcome } = this;
    if (!binding || (binding.bPendingRequest && outcome !== "waiting")) return;
    this.report({ outcome, shown: binding.getCurrentContexts().length, total: binding.getLength() });
  }
}
