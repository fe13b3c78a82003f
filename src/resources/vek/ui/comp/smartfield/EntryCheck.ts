import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import type Lifetime from "vek/ui/util/Lifetime";
import Retries from "vek/ui/util/Retries";
import getText from "../getText";
import type { Entered } from "./createEditor";
import siblings from "./siblings";

/** What becomes of an entry while its field waits for the answer. */
interface Outcome {
  take(entered: Entered): void;
  refuse(error: unknown): void;
  /** The changes of the record have been discarded. */
  drop(): void;
  /** The answer is taking so long that the user should know of it. */
  wait(): void;
  retry(): void;
}

interface Question {
  answer: Promise<Entered>;
  /** The user has entered something else. */
  isReplaced?: boolean;
}

/** In milliseconds. */
const PATIENCE = 1000;

/** Waits for what a value list says of a field's entry. */
export default class EntryCheck {
  private question?: Question;
  /** While the value list can't be asked. */
  private readonly retries: Retries;

  constructor(
    private readonly lifetime: Lifetime,
    private readonly outcome: Outcome,
  ) {
    this.retries = new Retries(lifetime, () => outcome.retry());
  }

  get isUnderWay(): boolean {
    return this.question !== undefined;
  }

  /** Nothing unless an entry is being checked. */
  get answer(): Promise<unknown> | undefined {
    return this.question?.answer;
  }

  /** The entry belongs to the binding's present record, also when the field has gone on to another. */
  begin(answer: Promise<Entered>, binding: PropertyBinding): void {
    const question: Question = { answer };
    this.leave();
    this.question = question;
    const [model, path, context] = [binding.getModel() as ODataModel, binding.getPath(), binding.getContext()];
    const isAwaited = () => this.question === question;
    this.lifetime.start("question", PATIENCE, () => isAwaited() && this.outcome.wait());
    model._editLater(model.resolve(path, context) ?? "", answer, (entered: Entered) => {
      if (isAwaited()) {
        this.leave();
        this.outcome.take(entered);
      } else if (!question.isReplaced) {
        model.setProperty(path, entered.value, context);
        siblings.write({ model, path, context }, entered.others, entered.held);
      }
    });
    answer.then(
      () => isAwaited() && this.outcome.drop(),
      (error) => {
        if (!isAwaited()) return;
        this.leave();
        this.outcome.refuse(error);
      },
    );
  }

  /** The answer counts no longer. */
  replace(): void {
    if (this.question) this.question.isReplaced = true;
    this.leave();
  }

  /** The field goes on without the answer, which still reaches the entry's record. */
  leave(): void {
    this.question = undefined;
  }

  /** As long as an entry is refused because the value list could not be asked, it is tried again. */
  follow(refusal: string | undefined): void {
    if (refusal === getText("VALUES_FAILED")) this.retries.begin();
    else if (!this.isUnderWay) this.retries.end();
  }
}
