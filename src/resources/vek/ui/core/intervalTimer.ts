import IntervalTrigger from "./IntervalTrigger";

/** The Core's timer, on which all polling shares its ticks. */
export default new IntervalTrigger(200);
