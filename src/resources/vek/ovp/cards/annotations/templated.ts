/** Marks a formatter to which templating hands its interface as the first argument. */
export default function templated<Args extends unknown[], Result>(formatter: (...args: Args) => Result) {
  return Object.assign((...args: Args) => formatter(...args), { requiresIContext: true });
}
