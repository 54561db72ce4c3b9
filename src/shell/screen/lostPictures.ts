import { device } from '../device'

/** The browser never tries a picture again that it could not load without a network. */
export const reloadLostPictures = () =>
  device.onNetworkChange(({ isConnected }) => {
    if (!isConnected) return
    for (const picture of document.images) {
      if (!picture.complete || !picture.currentSrc || picture.naturalWidth) continue
      picture.hidden = false
      picture.setAttribute('src', picture.src)
    }
  })
