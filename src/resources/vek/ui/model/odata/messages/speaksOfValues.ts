/** The session, somebody else's change, a service that is busy. */
const OTHER_REASONS = [401, 404, 410, 412, 428, 429, 502, 503, 504];

/** Whether an answer with this status may have been refused for the values that it was sent. */
const speaksOfValues = (status: unknown): boolean => !OTHER_REASONS.includes(Number(status));

export default speaksOfValues;
