/** The name that a server gives a download: the one that it offers, else the end of the address. It may be empty. */
export function fileNameOf(url: string, disposition?: string | null): string {
  const encoded = disposition?.match(/filename\*=utf-8'[^']*'([^;]+)/i)?.[1];
  const plain = disposition?.match(/filename="?([^";]+)/i)?.[1];
  const name = encoded ? decode(encoded) : (plain ?? decode(new URL(url).pathname.replace(/.*\//, "")));
  // Nothing in it may lead out of a folder.
  return name.replace(/[\\/:*?"<>|]/g, "_").replace(/^\.+/, "");
}

/** A "%" that begins no escape stays as it is. */
function decode(text: string): string {
  return new URLSearchParams(`name=${text.replace(/[+&]/g, encodeURIComponent)}`).get("name") ?? "";
}
