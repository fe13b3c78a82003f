/**
 * On iOS the page tells the native side a request's user and password in a header, which must never reach the network.
 * A browser has them from `open` already.
 */
export function dropCredentialHeader(): void {
  const { setRequestHeader } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.setRequestHeader = function (name, value) {
    if (name.toLowerCase() !== "xhropenwithcredential") setRequestHeader.call(this, name, value);
  };
}
