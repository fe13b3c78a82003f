import type Element from "vek/ui/core/Element";
import log from "vek.util.log";
import Token from "../Token";
import type Tokenizer from "../Tokenizer";
import tokenEvents from "./tokenEvents";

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

/** How texts become tokens. Without a validator, every text does. */
const tokenValidation = {
  /** Validators run in the order in which they were added, until one refuses. */
  addValidator(this: Tokenizer, validator: Validator): void {
    this._aValidators = [...this._aValidators, validator];
  },

  removeValidator(this: Tokenizer, validator: Validator): void {
    this._aValidators = this._aValidators.filter((other) => other !== validator);
  },

  /** Lines and the cells of a table each make a token. */
  _parseString: (text: string): string[] => text.split(/[\r\n\t]+/).filter(Boolean),

  /** Where a validator answers later, there is no token to give; it is added when it comes. */
  _validateToken(this: Tokenizer, validation: Validation): Token | null {
    const token = judge(this, validation);
    if (token !== PENDING) validation.validationCallback?.(Boolean(token));
    return token === PENDING ? null : token;
  },

  _addValidateToken(this: Tokenizer, validation: Validation): void {
    const token = judge(this, validation);
    if (token !== PENDING) accept(this, token, validation);
  },

  /** Adds what the user has entered, and ends the tokens for which there is no place. @returns The added ones. */
  _addUserTokens(this: Tokenizer, tokens: Token[]): Token[] {
    const addedTokens = tokens.filter((token) => !this.bIsDestroyed && this._addUniqueToken(token));
    for (const token of tokens) if (!token.getParent()) token.destroy();
    const type = tokenEvents.TokenUpdateType.Added;
    if (addedTokens.length > 0) this.fireTokenUpdate({ addedTokens, removedTokens: [], type });
    return addedTokens;
  },
};

const PENDING = Symbol("pending");

function judge(tokenizer: Tokenizer, validation: Validation): Token | null | typeof PENDING {
  const { text, token, suggestionObject } = validation;
  if (tokenizer._aValidators.length === 0) return token ?? new Token().setText(text);
  const verdict = runValidators(tokenizer._aValidators, { text, token, suggestionObject });
  if (!(verdict instanceof Promise)) return verdict ?? null;
  verdict
    .catch((error) => void log.error("A validator of tokens has failed", String(error), String(tokenizer)))
    .then((late) => accept(tokenizer, late ?? null, validation));
  return PENDING;
}

function runValidators([validator, ...others]: Validator[], proposal: Proposal): Verdict | Promise<Verdict> {
  const goOn = (token: Verdict) => {
    if (token !== proposal.token && !proposal.token?.getParent()) proposal.token?.destroy();
    return token && others.length > 0 ? runValidators(others, { ...proposal, token }) : token;
  };
  const verdict = validator(proposal);
  return verdict instanceof Promise ? verdict.then(goOn) : goOn(verdict);
}

function accept(tokenizer: Tokenizer, token: Token | null, { isAwaited, validationCallback }: Validation): void {
  if (isAwaited?.() === false) {
    log.warning(`"${token?.getText() ?? ""}" came too late: another record is shown`, undefined, String(tokenizer));
    token?.destroy();
    validationCallback?.(false);
    return;
  }
  const isAdded = token !== null && tokenizer._addUserTokens([token]).length > 0;
  if (!tokenizer.bIsDestroyed) validationCallback?.(isAdded);
}

export default tokenValidation;
