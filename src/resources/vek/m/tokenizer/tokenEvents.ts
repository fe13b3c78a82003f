const parameters = {
  addedTokens: { type: "vek.m.Token[]" },
  removedTokens: { type: "vek.m.Token[]" },
  type: { type: "string" },
} as const;

/** The events of a tokenizer, which a multi input passes on. */
const tokenEvents = {
  declarations: {
    /** Tokens came or went, whoever caused it. */
    tokenChange: { parameters },
    /** The user has added or deleted tokens. */
    tokenUpdate: { parameters },
  },
  TokenChangeType: { Added: "added", Removed: "removed", TokensChanged: "tokensChanged" },
  TokenUpdateType: { Added: "added", Removed: "removed" },
} as const;

export default tokenEvents;
