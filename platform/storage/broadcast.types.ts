export interface Broadcast<Message> {
  post(message: Message): void;
  onMessage(listener: (message: Message) => void): () => void;
  close(): void;
}
