/**
 * Holds one record for each view id, so that a test can walk through all the screens or pick the
 * record of a single one. The policy, the server and the users stand apart because several records
 * or tests share them. The sample passcode "hors3" meets this policy only in part: it has a digit
 * and small letters, but five characters of eight and no capital.
 */
const policyContext = { minLength: "8", hasDigits: "true", hasUpperCaseLetters: "true", hasLowerCaseLetters: "true" };
const server = { serverHost: "apps.meridian.example", serverPort: 443, https: true, user: "ines.kovac" };
/**
 * The order counts, as the unlock test picks users by index. The second one has the default
 * passcode and so is unlocked without a passcode field.
 */
const userList = [
  { deviceUserId: "1", displayName: "Ines Kovač" },
  { deviceUserId: "2", displayName: "Night shift", usingDefaultPasscode: true },
];

/** Every view, with a record that brings out all of its controls. */
export default {
  chooseDemoMode: {},
  enterNuvraConfiguration: {
    isBarcodescannerPluginAvailable: true,
    previous_nuvra_urls: "https://apps.meridian.example^https://test.meridian.example",
  },
  enterEmail: {},
  enterRegistrationInfo: {
    ...server,
    password: "secret",
    valueStateText: "This password doesn't match the user name.",
  },
  showRegistrationInfo: { ...server, communicatorId: "REST" },
  setPasscode: { policyContext, passcode: "hors3", fingerprintScanAvailable: true },
  changePasscode: { policyContext: { ...policyContext, defaultAllowed: true } },
  enterPasscode: { multiUser: true, multiUserInfo: { userList }, fingerprintScanAvailable: true },
  enterSSOPasscode: {},
  enterBrennicUsernamePassword: {},
  SCR_GET_CERTIFICATE_PROVIDER_PARAMETER: { fields: { pin: { label: "Enrolment code", type: "password" } } },
  changePassword: { ...server, password: "old" },
  askUsageCollectionPermission: {
    privacyPolicies: [
      { label: "Meridian privacy statement", change: "UNCHANGED" },
      { label: "Usage statistics", change: "ADDED" },
      { label: "Crash reports", change: "CHANGED" },
    ],
  },
};
