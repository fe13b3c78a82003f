/** Logs through the logon utilities where they are installed. */
export default function log(text: string): void {
  if (vek.logon?.Utils) vek.logon.Utils.log(text);
  else console.log(text);
}
