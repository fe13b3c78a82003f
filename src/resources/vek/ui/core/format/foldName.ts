/** A name as people type it: without capitals, accents and the point of an abbreviation. */
export default function foldName(name: string): string {
  return name
    .toLowerCase()
    .normalize("NFD")
    .replace(/\p{M}|\./gu, "")
    .replaceAll("ı", "i");
}
