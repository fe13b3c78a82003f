const QUOTE = /'|%27/;
/** Nearly all keys: whole texts, and nothing to encode. */
const PLAIN = /^[^'%?#]*(?:'[^'%?#]*'[^'%?#]*)*$/;

/**
 * The key of the entity with that address: its last step. Services differ in what they encode within a key's texts;
 * the signs that would end a step or a path are always encoded here.
 */
export default function keyOf(uri: string): string {
  let slash = uri.lastIndexOf("/");
  const step = uri.slice(slash + 1);
  if (PLAIN.test(step)) return step;
  while (slash > 0 && startsWithinText(uri.slice(slash))) slash = uri.lastIndexOf("/", slash - 1);
  return uri.slice(slash + 1).replace(/[/?#]/g, encodeURIComponent);
}

/** Quotes come in pairs, within a text too. */
const startsWithinText = (rest: string) => rest.split(QUOTE).length % 2 === 0;
