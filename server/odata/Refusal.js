/** A request that a service turns down. `details` are further messages: `{ code, message, severity, target }`. */
export class Refusal extends Error {
  /** Known by its name: a bundler of the test configuration gives the engine a second copy of this class. */
  name = "Refusal";

  constructor(status, message, target, details) {
    super(message);
    this.status = status;
    this.target = target;
    this.details = details;
  }
}
