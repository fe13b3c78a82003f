const ADDRESS_START = /^https?:\/\/\S/i;
const EMAIL = /^\w+([.-]\w+)*@\w+([.-]\w+)*\.\w{2,4}$/;

/** Whether a text has the form of a launchpad's address or of an e-mail address. */
export default function isLaunchpadOrEmail(value: string): boolean {
  const isAddress = ADDRESS_START.test(value) && isFreeOfMarkup(value);
  const isEmail = EMAIL.test(value);
  console.log(`check URL format: ${isAddress}`);
  console.log(`check email format: ${isEmail}`);
  return isAddress || isEmail;
}

function isFreeOfMarkup(address: string): boolean {
  try {
    return !/[<>]/.test(decodeURI(address));
  } catch (error) {
    if (!(error instanceof URIError)) throw error;
    console.log(`Error during decoding the URL: ${error}`);
    return false;
  }
}
