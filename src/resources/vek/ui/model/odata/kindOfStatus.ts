import type { Failure } from "./sync/types";

const KINDS: Record<number, Failure["kind"] | undefined> = {
  404: "gone",
  410: "gone",
  412: "conflict",
  428: "conflict",
};

/** What a service says of a record by the status of its answer. */
export default function kindOfStatus(status: unknown): Failure["kind"] {
  const code = Number(status ?? 0);
  return code >= 400 && code < 500 ? (KINDS[code] ?? "refused") : "silence";
}
