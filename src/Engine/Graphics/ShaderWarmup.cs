namespace Orvane.Engine;

/// <summary>
/// Makes the window prepare its shaders while this component is shown. Loading screens have one. Otherwise the first
/// frames in the 3D world would take very long.
/// </summary>
public sealed class ShaderWarmup : RegisteredComponent<ShaderWarmup>;
