/** That of the page on show: the app's own pages after it should not turn light in a dark app. */
export const shownTheme = (): string | undefined => document.documentElement.className.match(/vekUiTheme-(\w+)/)?.[1];
