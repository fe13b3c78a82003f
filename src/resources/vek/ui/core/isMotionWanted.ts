import Configuration from "./Configuration";

/** For animations that a script runs; style sheets have the motion tokens. */
export default function isMotionWanted(): boolean {
  return Configuration.current.getAnimation() && !matchMedia("(prefers-reduced-motion: reduce)").matches;
}
