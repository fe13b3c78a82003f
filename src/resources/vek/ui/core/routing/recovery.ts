/** For pages and dialogs of an app that don't come. The launchpad knows what may help, such as another sign-on. */
const recovery = {
  /** Answers whether it is worth another try. */
  attempt: undefined as (() => Promise<boolean>) | undefined,
};

export default recovery;
