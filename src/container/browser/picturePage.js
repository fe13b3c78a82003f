import { isViewable } from "./isViewable.js";

const PICTURE = /^image\/(?!svg)[\w.-]+/i;

/** Whether a frame would show nothing but a picture, which browsers never fit to it. */
export const isPicture = (/** @type {string} */ type) => isViewable(type) && PICTURE.test(type);

/**
 * A page with nothing but a picture, which fits the window. A tap shows the place that was tapped in full size, another one
 * the whole again. In JavaScript, since the local server makes such pages too.
 */
export const picturePage = (/** @type {string} */ type, /** @type {string} */ base64) => `<!doctype html>
<meta name="viewport" content="width=device-width">
<style>
  body { display: flex; min-height: 100vh; margin: 0; background: #0e0e12; }
  button { margin: auto; padding: 0; border: 0; background: none; cursor: zoom-in; }
  img { display: block; max-width: 100vw; max-height: 100vh; }
  .whole { cursor: zoom-out; }
  .whole > img { max-width: none; max-height: none; }
</style>
<button><img alt="" src="data:${type.match(PICTURE)};base64,${base64}"></button>
<script>
  const button = document.querySelector("button");
  const picture = button.firstChild;
  button.onclick = ({ offsetX, offsetY }) => {
    const [x, y] = [offsetX / picture.width, offsetY / picture.height];
    button.classList.toggle("whole");
    scrollTo(x * picture.width - innerWidth / 2, y * picture.height - innerHeight / 2);
  };
  picture.alt = decodeURIComponent(location.pathname.split("/").pop());
</script>`;
