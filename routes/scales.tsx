export { Unbuilt as default } from '@/ui/Unbuilt';
