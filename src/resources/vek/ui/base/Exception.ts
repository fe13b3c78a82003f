/** Base of the framework's own errors; subclasses set their `name`. */
export default class Exception extends Error {
  name = "Exception";
}
