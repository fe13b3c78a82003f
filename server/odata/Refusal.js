/** A request that a service turns down. `details` are further messages: `{ code, message, severity, target }`. */
export class Refusal extends Error {
  constructor(status, message, target, details) {
    super(message);
    this.status = status;
    this.target = target;
    this.details = details;
  }
}
