const units = ['B', 'KB', 'MB', 'GB']

/** Bytes in the largest unit that fits, such as "1.5 KB". */
export function sizeText(bytes = 0): string {
  const unit = bytes < 1 ? 0 : Math.min(Math.floor(Math.log2(bytes) / 10), units.length - 1)
  return `${Number((bytes / 1024 ** unit).toFixed(2))} ${units[unit]}`
}
