// The browser toolkit ships types for augmenting React Native's, not for its own parts that are used here.

declare module 'react-native-web' {
  import type { ComponentType } from 'react'

  type Piece = ComponentType<Record<string, unknown>>
  export const View: Piece
  export const Text: Piece
  export const TextInput: Piece
  export const ScrollView: Piece
  export const FlatList: Piece
  export const SectionList: Piece
  export const VirtualizedList: Piece
  export const Dimensions: {
    get(which: string): { width: number; height: number; scale: number; fontScale: number }
    set(sizes: object): void
  }
  // biome-ignore lint/suspicious/noExplicitAny: the animation library is handed on as it is.
  export const Animated: any
  export const StyleSheet: { flatten(style: unknown): Record<string, unknown> }
}

declare module 'react-native-web/dist/vendor/react-native/Animated/nodes/AnimatedProps.js' {
  export default class AnimatedProps {
    constructor(props: object, update: () => void)
    __getValue(): Record<string, unknown>
    __getAnimatedValue(): Record<string, unknown>
    __attach(): void
    __detach(): void
  }
}

declare module 'react-native-web/dist/exports/StyleSheet/preprocess.js' {
  export default function preprocess(style: object): Record<string, unknown>
}

declare module 'react-native-web/dist/exports/StyleSheet/compiler/createReactDOMStyle.js' {
  export default function createReactDOMStyle(style: object, inline?: boolean): Record<string, string | number>
}
