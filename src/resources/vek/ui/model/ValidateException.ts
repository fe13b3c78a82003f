import Exception from "vek/ui/base/Exception";

/** Thrown by a type for a value that breaks its constraints. */
export default class ValidateException extends Exception {
  name = "ValidateException";

  /** @param violatedConstraints The names of the constraints. */
  constructor(
    message?: string,
    readonly violatedConstraints?: string[],
  ) {
    super(message);
  }
}
