namespace Orvane.Engine;

/// <summary>The built-in pictures of particles.</summary>
public enum ParticleLook
{
    Glow,
    Spot,
    Mote,
    Streak,
    Star,
    Puff,
    Ring,
    Rune,
    Slash,
    Crescent,
    Leaf,
    Shard,
    Flame,
    Beam,
    Bolt,
    Cross,
    Arrow,
}

public enum ParticleFacing
{
    Camera,

    /// <summary>Its long side follows its flight.</summary>
    Flight,

    /// <summary>It lies in the emitter's ground plane and points forward.</summary>
    Flat,

    /// <summary>It stands on its lower edge and turns to the camera round the vertical only.</summary>
    Upright,
}

/// <summary>
/// Where particles are born. The round shapes send them outwards, the others along the emitter's direction.
/// </summary>
public enum EmitterShape
{
    Point,
    Sphere,
    Disc,
    Ring,
    Box,

    /// <summary>Anywhere on the triangles of a view, which they leave straight outwards.</summary>
    Surface,
}

public struct Particle
{
    /// <summary>In the world, or from the emitter along its axes if the particles follow it.</summary>
    public Vector3 Position;

    public Vector3 Velocity;
    public float Size;
    public float Angle;
    public float Spin;

    /// <summary>From 0 at birth to 1.</summary>
    public float Age;

    public float AgeRate;
}
