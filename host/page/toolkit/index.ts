// What `import … from 'react-native'` means on a workstation: react-native-web, with a TV's behaviour in place of a
// browser's wherever the two differ.

export * from 'react-native-web'
export { Animated } from './Animated'
export { Image, ImageBackground } from './Image'
export { FlatList, SectionList, VirtualizedList } from './lists'
export { Pressable } from './Pressable'
export { ScrollView } from './ScrollView'
export {
  AppState,
  BackHandler,
  Dimensions,
  InteractionManager,
  Keyboard,
  NativeModules,
  Platform,
  TurboModuleRegistry,
  TVEventControl,
  TVEventHandler,
  useTVEventHandler,
  useWindowDimensions,
} from './system'
export { Text } from './Text'
export { TextInput } from './TextInput'
export { TouchableOpacity } from './TouchableOpacity'
export { TVFocusGuideView } from './TVFocusGuideView'
export { View } from './View'
