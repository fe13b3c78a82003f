import type { RequestError } from "../../client/records";
import type LostCreations from "./LostCreations";
import type { Creation, OnSuccess, Request } from "./records";

type Callbacks = Pick<Creation, "success" | "error">;

/** New entities that have yet to be created. None is sent twice, so a save that finds them under way ends as they do. */
export default class Creations {
  /** By temporary key: the failure, or nothing. */
  private readonly ends = new Map<string, Promise<RequestError | undefined>>();

  constructor(private readonly lost: LostCreations) {}

  /** Gives the callbacks for the request. */
  follow(request: Request, { success, error, functionImport }: Creation): Callbacks {
    const key = request.key as string;
    let end!: (failure?: RequestError) => void;
    const ended = new Promise<RequestError | undefined>((resolve) => {
      end = resolve;
    });
    this.ends.set(key, ended);
    const succeed: OnSuccess = (data, response) => {
      this.ends.delete(key);
      end();
      success?.(data, response);
    };
    return {
      success: (data, response) => {
        if (functionImport || data !== undefined) {
          succeed(data, response);
          return;
        }
        this.lost.findStored(request).then((isFound) => {
          // The caller has heard of it.
          if (!isFound) succeed(data, response);
          this.ends.delete(key);
          end();
        });
      },
      error: (failure) => {
        this.ends.delete(key);
        // It has proved to be stored, and what was queued for it was taken back.
        if (this.lost.hasFound(key)) {
          end();
          return;
        }
        if (!functionImport) this.lost.note(request, failure);
        end(failure);
        error?.(failure);
      },
    };
  }

  /** Whether the service has stored the draft, and nobody knows where. */
  isStored(key: string): boolean {
    return this.lost.isStored(key);
  }

  /** Once it is known whether a new entity that has left its queue was stored; nothing if it has never left. */
  endOf(key: string, isOnItsWay: boolean): Promise<unknown> | undefined {
    const find = () => (this.lost.has(key) ? this.lost.find(key) : undefined);
    return isOnItsWay ? this.ends.get(key)?.then(find) : find();
  }

  /** Once all of them have ended: the first failure. */
  async failureOf(keys: string[]): Promise<RequestError | undefined> {
    const failures = await Promise.all(keys.map((key) => this.ends.get(key)));
    return failures.find((failure) => !!failure);
  }
}
