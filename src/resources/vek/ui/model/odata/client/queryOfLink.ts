/**
 * The query with which a service goes on from the end of a page. Without the length that was asked for before: where that is
 * reached, no link would lead on.
 */
export default function queryOfLink(link?: string): string | undefined {
  const query = link?.split("#")[0].split(/\?(.*)/s)[1];
  return query
    ?.split("&")
    .filter((option) => !/^(\$|%24)top=/i.test(option))
    .join("&");
}
