import comparable from "./comparable";
import foldName from "./foldName";
import lowerCase from "./lowerCase";

/**
 * The entries that a typed name stands for: those with exactly this name, or else those that differ only in case, or else
 * those whose name is typed in a simpler way, such as "Osterreich". There, two different names are no answer.
 */
export default function findNamed<One>(entries: readonly One[], typed: string, nameOf: (entry: One) => string): One[] {
  for (const plain of [(name: string) => name, lowerCase, comparable, foldName]) {
    const wanted = plain(typed.trim());
    const found = wanted ? entries.filter((entry) => plain(nameOf(entry).trim()) === wanted) : [];
    const names = new Set(found.map((entry) => comparable(nameOf(entry).trim())));
    if (found.length) return names.size === 1 ? found : [];
  }
  return [];
}
