type Source = [text: string | number | readonly (string | number)[] | Version] | [number, number, number?, string?];

/** A version such as 1.42.7-SNAPSHOT; it reads as its text. */
interface Version {
  getMajor(): number;
  getMinor(): number;
  getPatch(): number;
  getSuffix(): string;
  /** Negative when this version is the older one, 0 when both are the same. */
  compareTo(...other: Source): number;
  /** From `lowest` up to, but without, `limit`. */
  inRange(lowest: Source[0], limit: Source[0]): boolean;
  toString(): string;
}

export interface VersionClass {
  (...source: Source): Version;
  new (...source: Source): Version;
}

/** A function, not a class, because apps call it with and without `new`. */
const Version = function (...source: Source): Version {
  if (source[0] instanceof Version) return source[0];
  const [major, minor, patch, suffix] = read(source);
  const version: Version = {
    getMajor: () => major,
    getMinor: () => minor,
    getPatch: () => patch,
    getSuffix: () => suffix,
    compareTo(...text) {
      const other = Version(...text);
      const bySuffix = Number(suffix > other.getSuffix()) - Number(suffix < other.getSuffix());
      return major - other.getMajor() || minor - other.getMinor() || patch - other.getPatch() || bySuffix;
    },
    inRange: (lowest, limit) => version.compareTo(lowest) >= 0 && version.compareTo(limit) < 0,
    toString: () => `${major}.${minor}.${patch}${suffix}`,
  };
  return Object.setPrototypeOf(version, new.target?.prototype ?? Version.prototype);
} as VersionClass;

function read(source: Source): [number, number, number, string] {
  const [first] = source;
  let parts: readonly unknown[] = source;
  if (Array.isArray(first)) parts = first;
  else if (source.length === 1) parts = /^(\d+)(?:\.(\d+)(?:\.(\d+))?)?(.*)$/.exec(String(first))?.slice(1) ?? [];
  const [major, minor, patch] = [0, 1, 2].map((index) => Number.parseInt(String(parts[index]), 10) || 0);
  return [major, minor, patch, String(parts[3] ?? "")];
}

export default Version;
