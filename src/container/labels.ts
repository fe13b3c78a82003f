/** The stand-ins' own words that stand among the app's. The app puts them into the user's language. */
export const labels = {
  home: "Home",
  refresh: "Refresh",
  toolbar: "Toolbar",
  ok: "OK",
  noCamera: "No access to the camera",
  unreachable: "Can't reach the server",
  tryAgain: "Try again",
  loading: "Loading",
  notSaved: "The setting isn't saved. Free up some storage and try again.",
};
