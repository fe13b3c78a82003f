import Exception from "vek/ui/base/Exception";

/** Thrown by a type that cannot read what was entered. */
export default class ParseException extends Exception {
  name = "ParseException";
}
