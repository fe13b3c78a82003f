/** Helps with the texts of feature files. */
export default {
  normalization: {
    /** "On the order list" becomes "onTheOrderList". Blanks and dashes part words; other signs are dropped. */
    camelCase(text: string): string {
      const words =
        text
          .toLowerCase()
          .replace(/[^\p{L}\p{N}\s_-]/gu, "")
          .match(/[\p{L}\p{N}]+/gu) ?? [];
      return words.map((word, index) => (index > 0 ? word[0].toUpperCase() + word.slice(1) : word)).join("");
    },
  },
};
