import script from "vek.util.script";
import type { Value } from "../../../types";
import ODataUtils from "../../ODataUtils";

/** The service may write a number with more digits than it was sent. Nothing is no zero. */
const isSameValue = (type: string | undefined, one: Value, other: Value): boolean =>
  script.equal(one, other) ||
  ([one, other].every((value) => value !== undefined && value !== null) &&
    ODataUtils.getValueComparator(type)?.(one, other) === 0);

export default isSameValue;
