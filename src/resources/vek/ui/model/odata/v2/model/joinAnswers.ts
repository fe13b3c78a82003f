import noContent from "../../client/noContent";
import type { Failure, ODataResponse, RequestError } from "../../client/records";
import type { CallParameters, OnSuccess } from "./records";

export type Callbacks = Pick<CallParameters, "success" | "error">;

/** Several requests have one outcome for who has asked for them: once the last one has been answered. */
export default function joinAnswers({ success, error }: Callbacks) {
  const answers: Parameters<OnSuccess>[] = [];
  const refusals: RequestError[] = [];
  return {
    refusals,
    success: (...answer: Parameters<OnSuccess>) => void answers.push(answer),
    error: (refusal: RequestError) => void refusals.push(refusal),

    /** What the service has refused stands first. */
    refuse: (refusal: Failure) =>
      void answers.unshift([{ __batchResponses: [refusal] }, refusal.response as ODataResponse]),

    /** @param reason Why some of it isn't done. What has got no answer may be. */
    tell(reason?: RequestError): void {
      const data = { __batchResponses: answers.flatMap(([one]) => one.__batchResponses) };
      const [, response] = answers.at(-1) ?? [];
      if (reason) error?.(response ? { ...reason, rest: { data, response } } : reason);
      else success?.(data, response ?? noContent);
    },
  };
}
