/**
 * What belongs into an empty well, in the tones that `ui-well` gives its drawing: from pale `--a` to strong `--c`, and
 * `--d` for the black of a mask.
 */
export const drawings = {
  standing: {
    viewBox: '18 0 84 150',
    shapes: `
      <ellipse cx="60" cy="143" rx="31" ry="4.5" fill="var(--a)" opacity=".6"/>
      <path d="M42.5 62L38 92M77.5 62L82 92" stroke="var(--a)" stroke-width="6" stroke-linecap="round"/>
      <path d="M49 139h7M64 139h7" stroke="var(--c)" stroke-width="6" stroke-linecap="round"/>
      <path d="M46 84h28l2.5 52H63.5L60.5 98h-1L56.5 136H43.5z" fill="var(--b)"/>
      <path d="M48.5 33C46.5 15 51 7 60 7s13.5 8 11.5 26c-4 1.5-19 1.5-23 0z" fill="var(--c)"/>
      <path d="M56 26h8v16h-8z" fill="var(--a)"/>
      <path d="M52.5 38c2 2.5 4.7 3.5 7.5 3.5s5.5-1 7.5-3.5l8.5 3.2c4 1.5 6 4.3 6.8 8.3L85.5 64l-9 2.5-1.5-5 .8 26.5H44.2L45 61.5l-1.5 5-9-2.5 2.7-14.5c.8-4 2.8-6.8 6.8-8.3z" fill="var(--ui-card)"/>
      <path d="M52 20.5c5 0 9-1.5 11-4.5 1.5 2.7 3.3 4 5 4.5.3 7-3 12.5-8 12.5s-8.3-5.5-8-12.5z" fill="var(--a)"/>`,
  },
  face: {
    viewBox: '0 0 120 120',
    shapes: `
      <circle cx="60" cy="60" r="58" fill="var(--a)" opacity=".55"/>
      <path d="M31 82C26 42 36 17 60 17s34 25 29 65c-8 5-50 5-58 0z" fill="var(--c)"/>
      <path d="M17 99.5c3-9 10-13.5 21-16.5l13-4h18l13 4c11 3 18 7.5 21 16.5a58 58 0 0 1-86 0z" fill="var(--ui-card)"/>
      <path d="M51 66h18v14c-3.5 6-14.5 6-18 0z" fill="var(--a)"/>
      <path d="M39 49c11 0 21-3.5 26-10.5 3.5 6.5 9.5 10 16 10.5 1 16-8.5 29-21 29S38 65 39 49z" fill="var(--a)"/>
      <path d="M51 55v3M69 55v3M54 67c3.5 3 8.5 3 12 0" fill="none" stroke="var(--c)" stroke-width="3" stroke-linecap="round"/>`,
  },
  holding: {
    viewBox: '14 8 92 142',
    shapes: `
      <path d="M32 76C28 36 37 16 60 16s32 20 28 60c-8 5-48 5-56 0z" fill="var(--c)"/>
      <path d="M18 150c0-34 6-50 20-56l14-5h16l14 5c14 6 20 22 20 56z" fill="var(--ui-card)"/>
      <path d="M52 68h16v22c-4 5-12 5-16 0z" fill="var(--a)"/>
      <path d="M40 49c11 0 20-3.5 25-10 3.5 6 9 9.5 15 10 1 15-8 29-20 29S39 64 40 49z" fill="var(--a)"/>
      <path d="M53 95h14v7c5 1.5 7 4 7 9v29c0 4-2 6-6 6H52c-4 0-6-2-6-6v-29c0-5 2-7.5 7-9z" fill="var(--ui-fill)" stroke="var(--c)" stroke-width="2" stroke-dasharray="4.5 3.5" stroke-linecap="round"/>
      <path d="M22 150l23-21M98 150l-23-21" stroke="var(--a)" stroke-width="12" stroke-linecap="round"/>`,
  },
  dress: {
    viewBox: '18 6 84 138',
    shapes: `
      <path d="M48 38l12-7.5L72 38M60 30.5V27c0-3 5.5-4 5.5-9a5.5 5.5 0 0 0-11 0" fill="none" stroke="var(--c)" stroke-width="2.8" stroke-linecap="round" stroke-linejoin="round"/>
      <path d="M48 38c2 6 6.5 9 12 9s10-3 12-9l10 3.5c5.5 2 8.5 5.5 10 11l3.5 13-13.5 5-5-7.5V78l17.5 56c-22 7.5-47 7.5-69 0L43 78V63l-5 7.5-13.5-5 3.5-13c1.5-5.5 4.5-9 10-11z" fill="var(--b)"/>
      <path d="M43 75.5h34v5.5H43z" fill="var(--ui-card)"/>
      <path d="M51 90l-8 40M69 90l8 40M60 90v43" stroke="var(--a)" stroke-width="2" stroke-linecap="round"/>`,
  },
  product: {
    viewBox: '12 10 96 140',
    shapes: `
      <path d="M16 128v8c0 5.5 20 10 44 10s44-4.5 44-10v-8z" fill="var(--a)"/>
      <ellipse cx="60" cy="128" rx="44" ry="10" fill="var(--ui-card)"/>
      <path d="M55 20c0-9 10-9 10 0l1.5 20h-13z" fill="var(--a)"/>
      <rect x="49" y="38" width="22" height="13" rx="3" fill="var(--c)"/>
      <path d="M49 52h22c9 2 14 7 14 15v52c0 7-5 11-12 11H47c-7 0-12-4-12-11V67c0-8 5-13 14-15z" fill="var(--b)"/>
      <rect x="44" y="78" width="32" height="32" rx="4" fill="var(--ui-card)"/>
      <path d="M51 88h18M51 97h11" stroke="var(--a)" stroke-width="3.5" stroke-linecap="round"/>`,
  },
  room: {
    viewBox: '0 0 150 112',
    shapes: `
      <ellipse cx="75" cy="104" rx="73" ry="6" fill="var(--a)" opacity=".6"/>
      <rect x="10" y="8" width="42" height="42" rx="5" fill="var(--a)"/>
      <path d="M31 12v34M14 29h34" stroke="var(--ui-card)" stroke-width="3"/>
      <rect x="65" y="12" width="32" height="24" rx="3" fill="var(--ui-card)"/>
      <path d="M69 32l8-10 6 6 4-4 6 8z" fill="var(--b)"/>
      <path d="M131 40v62M122 103h18" stroke="var(--c)" stroke-width="3.5" stroke-linecap="round"/>
      <path d="M124 18h14l7 23h-28z" fill="var(--b)"/>
      <path d="M34 97v6M100 97v6" stroke="var(--c)" stroke-width="5" stroke-linecap="round"/>
      <rect x="28" y="52" width="78" height="40" rx="11" fill="var(--b)"/>
      <rect x="34" y="76" width="66" height="17" rx="6" fill="var(--ui-card)"/>
      <path d="M20 76a8 8 0 0 1 16 0v22H26a6 6 0 0 1-6-6zM114 76a8 8 0 0 0-16 0v22h10a6 6 0 0 0 6-6z" fill="var(--c)"/>
      <rect x="43" y="59" width="18" height="18" rx="4" transform="rotate(-9 52 68)" fill="var(--a)"/>`,
  },
  picture: {
    viewBox: '0 0 150 112',
    shapes: `
      <rect x="9" y="3" width="132" height="106" rx="12" fill="var(--ui-card)"/>
      <rect x="17" y="11" width="116" height="90" rx="6" fill="var(--a)"/>
      <circle cx="104" cy="37" r="11" fill="var(--ui-card)"/>
      <path d="M60 101l35-39c3-3 6-3 9 0l29 32v1a6 6 0 0 1-6 6z" fill="var(--b)"/>
      <path d="M17 88l33-36c3-3 6-3 9 0l45 49H23a6 6 0 0 1-6-6z" fill="var(--c)"/>`,
  },
  pictures: {
    viewBox: '0 0 150 120',
    shapes: `
      <rect x="26" y="16" width="106" height="84" rx="10" transform="rotate(10 79 58)" fill="var(--b)"/>
      <rect x="20" y="18" width="106" height="84" rx="10" transform="rotate(-8 73 60)" fill="var(--a)"/>
      <rect x="21" y="22" width="108" height="88" rx="11" fill="var(--ui-card)"/>
      <rect x="28" y="29" width="94" height="74" rx="5" fill="var(--a)"/>
      <circle cx="99" cy="50" r="9" fill="var(--ui-card)"/>
      <path d="M66 103l25-28c2.5-2.5 5-2.5 7.5 0L122 98a5 5 0 0 1-5 5z" fill="var(--b)"/>
      <path d="M28 92l26-29c2.5-2.5 5-2.5 7.5 0L98 103H33a5 5 0 0 1-5-5z" fill="var(--c)"/>`,
  },
  mask: {
    viewBox: '0 0 150 112',
    shapes: `
      <rect x="2" width="146" height="110" rx="12" fill="var(--d)"/>
      <g fill="#fff" stroke="#fff">
      <path d="M34 97v6M100 97v6" stroke-width="5" stroke-linecap="round"/>
      <rect x="28" y="52" width="78" height="41" rx="11" stroke="none"/>
      <path d="M20 76a8 8 0 0 1 16 0v22H26a6 6 0 0 1-6-6zM114 76a8 8 0 0 0-16 0v22h10a6 6 0 0 0 6-6z" stroke="none"/>
      </g>`,
  },
  video: {
    viewBox: '0 0 150 112',
    shapes: `
      <rect x="5" y="9" width="140" height="94" rx="13" fill="var(--b)"/>
      <path d="M15 20h9M15 37.5h9M15 55h9M15 72.5h9M15 90h9M126 20h9M126 37.5h9M126 55h9M126 72.5h9M126 90h9" stroke="var(--ui-card)" stroke-width="7" stroke-linecap="round"/>
      <rect x="35" y="17" width="80" height="78" rx="5" fill="var(--a)"/>
      <path d="M35 82l21-23c2.5-2.5 5-2.5 7.5 0L96 95H40a5 5 0 0 1-5-5z" fill="var(--b)"/>
      <circle cx="75" cy="56" r="20" fill="var(--ui-card)"/>
      <path d="M70 47.5c0-1.5 1.6-2.4 2.9-1.6l12.5 8.3c1.2.8 1.2 2.6 0 3.4l-12.5 8.3c-1.3.8-2.9-.1-2.9-1.6z" fill="var(--c)"/>`,
  },
  sound: {
    viewBox: '0 0 150 92',
    shapes: `
      <path d="M8 41v10M134 41v10M142 43v6" stroke="var(--a)" stroke-width="6" stroke-linecap="round"/>
      <path d="M21 33v26M34 22v48M108 26v40M121 35v22" stroke="var(--b)" stroke-width="7" stroke-linecap="round"/>
      <rect x="56" y="4" width="30" height="54" rx="15" fill="var(--c)"/>
      <path d="M63 20h16M63 29h16" stroke="var(--ui-card)" stroke-width="3" stroke-linecap="round"/>
      <path d="M47 42c0 14 10 25 24 25s24-11 24-25M71 67v17M57 86h28" fill="none" stroke="var(--b)" stroke-width="5" stroke-linecap="round"/>`,
  },
  code: {
    viewBox: '0 0 112 112',
    shapes: `
      <rect width="112" height="112" rx="14" fill="var(--ui-card)"/>
      <path d="M19 19h24v24H19zM69 19h24v24H69zM19 69h24v24H19z" fill="none" stroke="var(--c)" stroke-width="8" stroke-linejoin="round"/>
      <path d="M28 28h6v6h-6zM78 28h6v6h-6zM28 78h6v6h-6z" fill="var(--c)"/>
      <path d="M52 15h8v12h-8zM52 36h8v24h-8zM15 52h20v8H15zM69 52h10v8H69zM88 52h9v14h-9zM52 72h12v8H52zM74 70h12v10H74zM52 88h8v9h-8zM70 89h10v8H70zM90 78h7v19h-7z" fill="var(--b)"/>`,
  },
}
/**
 * The names follow from the keys above, so a new entry is accepted wherever a `Drawing` is asked
 * for, and a removed one fails to compile where it is still named. That works because the object
 * has no type annotation: as a `Record<string, …>` it would make this plain `string`. The `shapes`
 * are only the inside of an SVG, so whoever draws them must supply the `svg` element with the
 * entry's own `viewBox`. These differ in origin and proportion: `standing` runs from x = 18 to
 * 102, and in a box that starts at 0 it would sit off centre.
 */
export type Drawing = keyof typeof drawings
