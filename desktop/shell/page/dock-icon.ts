const size = 512

/** The page's own icon as a PNG in base64, for the dock, which takes no other kind of picture. */
export async function drawDockIcon(): Promise<string> {
  const picture = new Image(size, size)
  picture.src = document.querySelector<HTMLLinkElement>('link[rel=icon]')?.href ?? ''
  await picture.decode()
  const canvas = document.createElement('canvas')
  canvas.width = size
  canvas.height = size
  canvas.getContext('2d')?.drawImage(picture, 0, 0, size, size)
  return canvas.toDataURL('image/png').replace(/^.*,/, '')
}
