import measure from "vek.util.measure";

/** Runs the action as one of the library's performance measurements. */
export default function measured(id: string, kind: "function" | "part", action: () => void): void {
  measure.start(id, `GanttPerf:${id} ${kind}`);
  try {
    action();
  } finally {
    measure.end(id);
  }
}
