// The SQLite package asks for the address of its own module, which only a page's bundle knows. This must run
// before that package does, hence a module of its own.
Object.assign(globalThis, { __ExpoImportMetaRegistry: { url: globalThis.location?.href } });
