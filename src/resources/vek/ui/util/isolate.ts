/**
 * For one who serves many that don't know each other, such as listeners, rows or the bindings of a model: what fails
 * takes nothing else along. It is told as an error that nobody has caught.
 */
export default function isolate(work: () => void): void {
  try {
    work();
  } catch (error) {
    reportError(error);
  }
}
