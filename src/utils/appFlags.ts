/** Small switches that several pages set for each other. They live as long as the app runs. */
export const appFlags = {
  /** Keeps the service client's login prompt quiet while a page is being opened. */
  $loginPopupDisabled: false,
  /** Milliseconds of the last completed login. */
  $lastLoginTime: 0,
}
