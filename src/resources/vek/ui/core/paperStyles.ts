/** The media of all rules that hold on paper alone. */
function printMedia(): MediaList[] {
  const found: MediaList[] = [];
  const visit = (holder: CSSStyleSheet | CSSGroupingRule): void => {
    for (const rule of holder.cssRules) {
      if (rule instanceof CSSMediaRule && rule.media.mediaText === "print") found.push(rule.media);
      else if (rule instanceof CSSImportRule && rule.styleSheet) visitSheet(rule.styleSheet);
      else if (rule instanceof CSSGroupingRule) visit(rule);
    }
  };
  const visitSheet = (sheet: CSSStyleSheet): void => {
    if (sheet.media.mediaText === "print") found.push(sheet.media);
    try {
      visit(sheet);
    } catch (error) {
      // The sheets of other servers can't be read.
      if ((error as DOMException).name !== "SecurityError") throw error;
    }
  };
  for (const sheet of document.styleSheets) visitSheet(sheet);
  return found;
}

const paperStyles = {
  /** The screen is laid out as the paper will be, so that scripts can measure that. Nothing of it is ever painted. */
  applyDuring(work: () => void): void {
    const media = printMedia();
    for (const list of media) list.appendMedium("screen");
    try {
      work();
    } finally {
      for (const list of media) list.deleteMedium("screen");
    }
  },
};

export default paperStyles;
