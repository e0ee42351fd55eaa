import '../kit/styles.ts'
import { createRoot } from 'react-dom/client'
import { Gallery } from './gallery/Gallery.tsx'

createRoot(document.getElementById('root')!).render(<Gallery />)
