Pod::Spec.new do |s|
  s.name           = 'KeyStretching'
  s.version        = '1.0.0'
  s.summary        = 'Slow hashes of PINs'
  s.license        = 'UNLICENSED'
  s.author         = 'Korvel'
  s.homepage       = 'https://korvel.example'
  s.platforms      = { :ios => '16.4' }
  s.swift_version  = '5.9'
  s.source         = { git: '' }
  s.static_framework = true
  s.dependency 'ExpoModulesCore'
  s.source_files   = '**/*.swift'
end
