/** Tells later whether the focus is still where it is now, and may be moved on: the user may be at work elsewhere. */
export default function rememberFocus(): () => boolean {
  const focused = document.activeElement;
  return () => {
    const now = document.activeElement;
    // A drawing may have put another node in its place.
    return now === focused || now === document.body || Boolean(now?.id && now.id === focused?.id);
  };
}
