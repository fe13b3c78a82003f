import type { ServiceMessage } from "./readMessages";

/**
 * By member of what was sent: why it was refused.
 * @param unnamed Those that it may be about where the service names none.
 */
export default function reasonsFor(
  members: readonly string[],
  given: readonly ServiceMessage[],
  unnamed = members,
): [member: string, reason: string | undefined][] {
  const findOwn = (name: string) => given.find((message) => memberOf(message) === name);
  const named = members.filter(findOwn);
  return (named.length ? named : unnamed).map((name) => {
    const { message } = findOwn(name) ?? given[0];
    return [name, typeof message === "object" ? message.value : message];
  });
}

/** The property that a message names: "Name", "/#TRANSIENT#Name", "/Products(1)/Name". */
const memberOf = ({ propertyref, target }: ServiceMessage) =>
  String(propertyref || target || "")
    .replace(/^\/#TRANSIENT#/, "")
    .replace(/^\/[^/]+\//, "")
    .split("/")[0];
