import Exception from "vek/ui/base/Exception";

/** Thrown by a type that cannot give a model value in the form that a property needs. */
export default class FormatException extends Exception {
  name = "FormatException";
}
