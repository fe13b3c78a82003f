/** Applications may have written the key as it is, such as `Orders('100%')`. */
export default function decodeKey(key: string): string {
  try {
    return decodeURIComponent(key);
  } catch {
    return key;
  }
}
