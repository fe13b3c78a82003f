// biome-ignore-all lint/suspicious/noExplicitAny: a settings record holds whatever its class accepts.
import type ManagedObject from "../ManagedObject";

export interface Preprocessors {
  /** Maps each id that is given. */
  id?: (id: string) => string;
  /** Sees, and may change, the settings of each new object. */
  settings?: (this: ManagedObject, settings: Record<string, any>) => void;
}

/** Lets a view have a say in the objects that are made while it builds its content. */
const preprocessors = {
  current: {} as Preprocessors,

  run<Result>(work: () => Result, given: Preprocessors = {}): Result {
    const before = preprocessors.current;
    preprocessors.current = given;
    try {
      return work();
    } finally {
      preprocessors.current = before;
    }
  },

  /** For work that derives ids from one that is mapped already. */
  keepingIds<Result>(work: () => Result): Result {
    const { id, settings } = preprocessors.current;
    return id ? preprocessors.run(work, { settings }) : work();
  },
};

export default preprocessors;
