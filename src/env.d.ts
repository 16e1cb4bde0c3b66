/// <reference types="vite/client" />

interface ImportMetaEnv {
  readonly [setting: `VITE_${string}`]: string | undefined
}

/** An icon as a component */
declare module '~icons/*' {
  import type { FunctionalComponent, SVGAttributes } from 'vue'
  const icon: FunctionalComponent<SVGAttributes>
  export default icon
}

/** An icon as the text of its drawing, for markers on the map: `virtual:icons/…?raw` */
declare module 'virtual:icons/*' {
  const drawing: string
  export default drawing
}
