/** Only the popover or dialog inside is ever drawn, when it opens. */
const ResponsivePopoverRenderer = {
  render(): void {},
};

export default ResponsivePopoverRenderer;
