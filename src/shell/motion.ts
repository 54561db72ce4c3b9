/** The user has asked the phone for less movement. What plays by itself then stands still. */
export const isMotionReduced = () => matchMedia('(prefers-reduced-motion: reduce)').matches
