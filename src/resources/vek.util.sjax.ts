/*
 * Turns a synchronous load that throws into a result that callers can test, and adds the method to
 * `vek.util`.
 */
import type { LoadError } from "vek/ui/loader/request";
import resources from "vek/ui/loader/resources";

/**
 * Tell the cases apart by `success`: `data` is unknown, so it may be undefined after a success
 * too.
 */
export type SyncResult =
  | { success: true; data: unknown }
  | { success: false; data?: undefined; error: string; status: string; statusCode?: number };

/** Synchronous requests that report failure by their result. */
const sjax = {
  syncGetJSON(url: string): SyncResult {
    try {
      return { success: true, data: resources.loadResource({ url, dataType: "json" }) };
    } catch (failure) {
      const { error, status, statusCode } = failure as LoadError;
      return { success: false, error, status, statusCode };
    }
  },
};

type Sjax = typeof sjax;

declare global {
  interface VekUtil extends Sjax {}
}

Object.assign(vek.util, sjax);

export default sjax;
