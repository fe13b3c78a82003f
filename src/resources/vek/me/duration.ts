import isMotionWanted from "vek/ui/core/isMotionWanted";

/** How long an animation takes for this user. */
export default function duration(milliseconds: number): number {
  return isMotionWanted() ? milliseconds : 0;
}
