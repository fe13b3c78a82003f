import { decrypt, encrypt, keyFromSecret } from "./cipher";
import { files } from "./files";

const SEALED = "application/x-sealed";

/** Files that only their secret opens. They look like any others, so each says of itself that it is sealed. */
export const sealedFiles = {
  isSealed: (content: Blob): boolean => content.type === SEALED,

  async write(path: string, content: Blob, secret: string): Promise<void> {
    const sealed = await encrypt(await keyFromSecret(secret), await content.arrayBuffer());
    await files.write(path, new Blob([sealed], { type: SEALED }));
  },

  /** Reads what is in the clear too. */
  async read(path: string, secret: string): Promise<Blob> {
    const content = await files.read(path);
    if (!sealedFiles.isSealed(content)) return content;
    return new Blob([await decrypt(await keyFromSecret(secret), new Uint8Array(await content.arrayBuffer()))]);
  },
};
