import type Element from "vek/ui/core/Element";
import log from "vek.util.log";
import Token from "../Token";
import type Tokenizer from "../Tokenizer";

export interface Proposal {
  text: string;
  /** Made from a suggestion, or by the validator before. */
  token?: Token | null;
  /** The suggestion item or row that the user has chosen. */
  suggestionObject?: Element | null;
}

export interface Validation extends Proposal {
  /** Whether a late token still has its place here. The field may show another record by then. */
  isAwaited?(): boolean;
  validationCallback?(isValid: boolean): void;
}

type Verdict = Token | null | undefined;

/** Gives the token for what the user has entered, or nothing to refuse it; at once, or as a promise. */
export type Validator = (proposal: Proposal) => Verdict | Promise<Verdict>;

const PENDING = Symbol("pending");

/** How texts become tokens. Without a validator, every text does. */
export default class TokenValidation {
  /** They run in the order in which they were added, until one refuses. */
  private validators: Validator[] = [];

  constructor(private readonly tokenizer: Tokenizer) {}

  add(validator: Validator): void {
    this.validators.push(validator);
  }

  remove(validator: Validator): void {
    this.validators = this.validators.filter((other) => other !== validator);
  }

  takeOver(other: TokenValidation): void {
    this.validators = [...other.validators];
  }

  takesEveryText(): boolean {
    return this.validators.length === 0;
  }

  /** Where a validator answers later, there is no token to give; it is added when it comes. */
  validate(validation: Validation): Token | null {
    const token = this.judge(validation);
    if (token !== PENDING) validation.validationCallback?.(Boolean(token));
    return token === PENDING ? null : token;
  }

  addValidated(validation: Validation): void {
    const token = this.judge(validation);
    if (token !== PENDING) this.accept(token, validation);
  }

  private judge(validation: Validation): Token | null | typeof PENDING {
    const { text, token, suggestionObject } = validation;
    if (this.takesEveryText()) return token ?? new Token().setText(text);
    const verdict = runValidators(this.validators, { text, token, suggestionObject });
    if (!(verdict instanceof Promise)) return verdict ?? null;
    verdict
      .catch((error) => void log.error("A validator of tokens has failed", String(error), String(this.tokenizer)))
      .then((late) => this.accept(late ?? null, validation));
    return PENDING;
  }

  private accept(token: Token | null, { isAwaited, validationCallback }: Validation): void {
    if (isAwaited?.() === false) {
      token?.destroy();
      validationCallback?.(false);
      return;
    }
    // What is there already needs no second token.
    const isThere = token !== null && this.tokenizer._hasEqualToken(token);
    const isAdded = token !== null && this.tokenizer._addUserTokens([token]).length > 0;
    if (!this.tokenizer.bIsDestroyed) validationCallback?.(isThere || isAdded);
  }
}

function runValidators([validator, ...others]: Validator[], proposal: Proposal): Verdict | Promise<Verdict> {
  const goOn = (token: Verdict) => {
    if (token !== proposal.token && !proposal.token?.getParent()) proposal.token?.destroy();
    return token && others.length > 0 ? runValidators(others, { ...proposal, token }) : token;
  };
  const verdict = validator(proposal);
  return verdict instanceof Promise ? verdict.then(goOn) : goOn(verdict);
}
