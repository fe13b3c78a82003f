export interface Limits {
  getFileType(): string[] | null;
  getMimeType(): string[] | null;
  getMaximumFileSize(): number;
  getMaximumFilenameLength(): number;
}

const MEGABYTE = 1024 * 1024;
const REFUSED = { parameters: { fileName: { type: "string" }, file: { type: "any" } } } as const;

/** Which files the user may choose. This spares a futile upload; it does not replace the server's own checks. */
const fileChecks = {
  properties: {
    /** Extensions such as "pdf". */
    fileType: { type: "string[]", defaultValue: null },
    /** Such as "application/pdf" or "image/*". */
    mimeType: { type: "string[]", defaultValue: null },
    /** In megabytes; 0 for any size. */
    maximumFileSize: { type: "float", defaultValue: 0 },
    maximumFilenameLength: { type: "int", defaultValue: 0 },
  } as const,

  events: { typeMismatch: REFUSED, fileSizeExceed: REFUSED, filenameLengthExceed: REFUSED },

  /** For the browser's file chooser. */
  accepted: (limits: Limits): string => [...extensionsOf(limits), ...(limits.getMimeType() ?? [])].join(),

  /** @returns The event that tells what is wrong with the file, if anything is. */
  objectionTo({ name, size, type }: File, limits: Limits): string | undefined {
    const allows = (list: string[], fits: (entry: string) => boolean) => list.length === 0 || list.some(fits);
    const hasType = (mime: string) => (mime.endsWith("/*") ? type.startsWith(mime.slice(0, -1)) : type === mime);
    if (!allows(extensionsOf(limits), (extension) => name.toLowerCase().endsWith(extension))) return "typeMismatch";
    if (!allows(limits.getMimeType() ?? [], (mime) => hasType(mime.toLowerCase()))) return "typeMismatch";
    if (size > (limits.getMaximumFileSize() * MEGABYTE || Infinity)) return "fileSizeExceed";
    return name.length > (limits.getMaximumFilenameLength() || Infinity) ? "filenameLengthExceed" : undefined;
  },
};

const extensionsOf = (limits: Limits) =>
  (limits.getFileType() ?? []).map((type) => type.toLowerCase().replace(/^\.?/, "."));

export default fileChecks;
