/** Whether every colleague's browser or the server can make a picture of it. */
export const isPhotoFile = ({ type }: Pick<File, 'type'>) => /^image\/(jpeg|png|webp|heic|heif)$/i.test(type)
