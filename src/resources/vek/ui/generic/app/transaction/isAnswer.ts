import type { RequestError } from "vek/ui/model/odata/client/records";
import wordSilence from "vek/ui/model/odata/messages/wordSilence";

/** Whether the service has judged the request. Otherwise the error says nothing about that. */
export default function isAnswer(error?: RequestError): boolean {
  return wordSilence(error?.statusCode) === undefined;
}
