import kindOfStatus from "../kindOfStatus";

/** The session, a service that is busy. */
const OTHER_REASONS = [401, 429, 502, 503, 504];

/** Whether an answer with this status may have been refused for the values that it was sent. */
const speaksOfValues = (status: unknown): boolean =>
  !["conflict", "gone"].includes(kindOfStatus(status)) && !OTHER_REASONS.includes(Number(status));

export default speaksOfValues;
