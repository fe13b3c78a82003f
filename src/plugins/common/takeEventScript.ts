/** A script that takes an event out of a page's queue and yields it. */
export default function takeEventScript(number: string): string {
  return `(function (events) {
    var event = events["${number}"];
    delete events["${number}"];
    return event;
  })(window.eventsObject || {})`;
}
