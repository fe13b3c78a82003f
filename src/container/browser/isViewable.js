/** Without a type, content is taken for text. */
const VIEWABLE =
  /^$|^(text\/(html|plain|css)|\w+\/(x-)?javascript|\w+\/([\w.-]+\+)?(json|xml)|image\/(png|jpe?g|gif|webp|avif|bmp|x-icon|vnd\.microsoft\.icon)|(audio|video)\/(mp4|mpeg|webm|ogg|(x-)?wav|flac|aac))\s*(;|$)/i;

/**
 * Whether a frame of the in-app window can show content of that type, in any browser. Other content is saved. A PDF is
 * among it: the window's sandbox keeps the browser's viewer out. In JavaScript, since the local server asks it too.
 */
export const isViewable = (/** @type {string} */ type) => VIEWABLE.test(type);
