const ICONS: [RegExp, string][] = [
  [/\.(avif|bmp|gif|heic|jpe?g|png|svg|tiff?|webp)$/i, "camera"],
  [/\.(csv|ods|xls[mx]?)$/i, "file-spreadsheet"],
  [/\.(docx?|md|odt|pdf|rtf|txt)$/i, "file-text"],
  [/\.(7z|gz|rar|tar|zip)$/i, "package"],
  [/\.(eml|msg)$/i, "mail"],
];

const fileNames = {
  /** For a picture without a thumbnail. */
  PLACEHOLDER_ICON: "vek-icon://camera",

  iconOf: (fileName: string): string => `vek-icon://${ICONS.find(([type]) => type.test(fileName))?.[1] ?? "file"}`,

  /** The extension keeps its dot. A name that only begins with a dot has none. */
  split(fileName: string): { name: string; extension: string } {
    const dot = fileName.lastIndexOf(".");
    return dot > 0
      ? { name: fileName.slice(0, dot), extension: fileName.slice(dot) }
      : { name: fileName, extension: "" };
  },
};

export default fileNames;
