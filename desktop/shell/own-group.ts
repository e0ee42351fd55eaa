/**
 * Whether a child process gets a group of its own. An interrupt from the terminal would otherwise end all of them
 * at once, before the main process can tell them to finish. On Windows a group means another console window.
 */
export const ownGroup = process.platform !== 'win32'
