/** The moment that a text names, as OData V2 and selection variants write it: without a zone it is in UTC. */
export default function toMoment(text: string): Date {
  return new Date(/T[\d:.]+$/.test(text) ? `${text}Z` : text);
}
