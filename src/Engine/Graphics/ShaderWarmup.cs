namespace Orvane.Engine;

/// <summary>
/// For loading screens: while one is shown, the window gets its shaders ready, which would else hold up the first
/// frames of the world.
/// </summary>
public sealed class ShaderWarmup : RegisteredComponent<ShaderWarmup>;
