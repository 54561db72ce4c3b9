/** Pictographs and what joins them: the service cannot keep them. */
const pictographs =
  /[\u{FE00}-\u{FE0F}]|\u{20E3}|[\u{200D}\u{231A}\u{231B}\u{23E9}-\u{23F3}\u{23F8}-\u{23FA}\u{25AA}\u{25AB}\u{25B6}\u{25C0}\u{25FB}-\u{25FE}\u{2600}-\u{27BF}\u{2934}\u{2935}\u{2B05}-\u{2B07}\u{2B1B}\u{2B1C}\u{2B50}\u{2B55}\u{3030}\u{303D}\u{3297}\u{3299}\u{1F1E0}-\u{1F1FF}\u{1F300}-\u{1F64F}\u{1F680}-\u{1F6FF}\u{1F900}-\u{1FAFF}]/gu

/** A name as the service takes it. What is being typed stays untouched: Chinese input would break off. */
export const cleanNickname = (text: string) => text.replace(pictographs, '').trim()
