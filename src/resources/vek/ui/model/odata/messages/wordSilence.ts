import conversion from "../../type/conversion";

/** Too many requests, a gateway without an answer, a pause. */
const BUSY = [429, 502, 503, 504];
/** By these it may have arrived. */
const UNSURE = [0, 502, 504];

/**
 * What users are told where no service has judged their request; nothing if one has. Entries are kept, and can be sent again. An
 * action that has arrived would be carried out twice.
 */
export default function wordSilence(statusCode: number | string = 0, isAction = false): string | undefined {
  const status = Number(statusCode);
  if (isAction && UNSURE.includes(status)) return conversion.text("MODEL_OUTCOME_UNKNOWN");
  if (!status) return conversion.text("MODEL_NO_CONNECTION");
  return BUSY.includes(status) ? conversion.text("MODEL_SERVICE_BUSY") : undefined;
}
