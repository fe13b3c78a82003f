import ElementRegistry from "vek/ui/core/ElementRegistry";
import log from "vek.util.log";
import type ExpressionLanguage from "./services/ExpressionLanguage";

/**
 * Puts a question to a control's expression language. There is no answer without that element, nor if it throws, as it
 * does for a vocabulary that cannot be loaded: the control must stay usable.
 */
export default function askLanguage<Answer>(
  control: { getExpressionLanguage(): string | null | undefined },
  ask: (language: ExpressionLanguage) => Answer,
): Answer | undefined {
  const language = ElementRegistry.byId(control.getExpressionLanguage()) as ExpressionLanguage | undefined;
  try {
    return language && ask(language);
  } catch (error) {
    log.error(`${language} cannot answer ${control}: ${error}`);
    return undefined;
  }
}
