import type { LoadError } from "vek/ui/loader/request";
import textsOf from "../textsOf";

const getText = textsOf("vek.ui.core");

/** That a view can't be loaded and, unless the server has answered or the view itself is faulty, what the user can do. */
export default function tellViewFailure(error: unknown): string[] {
  const { loadError, statusCode } = (error ?? {}) as Partial<LoadError>;
  return loadError && !statusCode ? [getText("VIEW_FAILED"), getText("VIEW_FAILED_ADVICE")] : [getText("VIEW_FAILED")];
}
