/** Only the popover inside is ever drawn, when it opens. */
const MessagePopoverRenderer = {
  render(): void {},
};

export default MessagePopoverRenderer;
