import log from "vek.util.log";
import zelkException from "../../infrastructure/errorHandling/zelkException";
import responseCollector from "../../infrastructure/messageHandling/lib/responseCollector";
import constants from "../lib/constants";
import type ModelManager from "./ModelManager";

export default {
  /** Makes the parse a failed one. Without parameters there is no message; the same message is told once. */
  handleError(key: string, params: unknown[] | null | undefined, { flags, parseResult }: ModelManager): void {
    parseResult.status = constants.lib.statusEnum.ERROR;
    if (params) {
      const collector = responseCollector.lib.ResponseCollector.getInstance();
      const text = collector.getMessage(key, params);
      if (!parseResult.errorDetails.includes(text)) {
        if (flags.raiseError !== false) collector.addMessage(key, params);
        parseResult.errorDetails.push(text);
      }
    }
    parseResult.errorID = key;
  },

  handleWarning(text: string, details?: unknown): void {
    log.warning(text, details);
  },

  /** Leaves the parse after its error was recorded. */
  endParse(): never {
    throw new zelkException.lib.ZelkException();
  },
};
