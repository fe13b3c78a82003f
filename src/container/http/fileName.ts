import { decodeText } from "../bytes";

/** The name that a server gives a download: the one that it offers, else the end of the address. It may be empty. */
export function fileNameOf(url: string, disposition?: string | null): string {
  const encoded = disposition?.match(/filename\*=utf-8'[^']*'([^;]+)/i)?.[1];
  const [, quoted, plain] = disposition?.match(/filename=(?:"([^"]*)"|([^";]+))/i) ?? [];
  const offered = quoted ?? plain;
  const name = encoded
    ? decode(encoded)
    : offered
      ? readHeader(offered)
      : decode(new URL(url).pathname.replace(/.*\//, ""));
  // Nothing in it may lead out of a folder.
  return name.replace(/[\\/:*?"<>|]/g, "_").replace(/^\.+/, "");
}

/** A header comes with a character for each byte, and many servers write names in UTF-8 all the same. */
function readHeader(text: string): string {
  const name = decodeText(
    Uint8Array.from(text, (character) => character.charCodeAt(0)),
    "",
  );
  return name.includes("\uFFFD") ? text : name;
}

/** A "%" that begins no escape stays as it is. */
function decode(text: string): string {
  return new URLSearchParams(`name=${text.replace(/[+&]/g, encodeURIComponent)}`).get("name") ?? "";
}
