export interface WindowAddress {
  href: string;
  assign(address: string | URL): void;
  replace(address: string | URL): void;
  toString(): string;
}

/** What apps that were written for browsers find as the `location` of a window that they have opened. */
export const windowAddress = (url: string, lead: (address: string) => void): WindowAddress => {
  const go = (address: string | URL) => lead(String(address));
  return {
    assign: go,
    replace: go,
    toString: () => url,
    get href() {
      return url;
    },
    set href(address) {
      lead(address);
    },
  };
};
