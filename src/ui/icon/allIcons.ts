import font from 'remixicon/fonts/remixicon.woff2?url'
import 'virtual:all-icons.css'

/** Every icon there is. The browser fetches this font only for a letter that the app's own one lacks. */
document.fonts.add(new FontFace('all-icons', `url(${font})`, { display: 'block' }))
