namespace Orvane.Engine;

/// <summary>The pictures that particles can have.</summary>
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

/// <summary>How the picture of a particle is turned.</summary>
public enum ParticleFacing
{
    /// <summary>Towards the camera.</summary>
    Camera,

    /// <summary>Towards the camera, with the long side in the direction in which the particle flies.</summary>
    Flight,

    /// <summary>Flat on the ground of the emitter, pointing forward.</summary>
    Flat,

    /// <summary>Upright above the position of the particle. It turns to the camera, but does not tilt.</summary>
    Upright,
}

/// <summary>
/// The shape in which particles appear. From a sphere, disc or ring they fly outwards, otherwise in the direction of
/// the emitter.
/// </summary>
public enum EmitterShape
{
    Point,
    Sphere,
    Disc,
    Ring,
    Box,

    /// <summary>Anywhere on the surface of a mesh, from which the particles fly away at a right angle.</summary>
    Surface,
}

/// <summary>One particle of a <see cref="ParticleEmitter"/>.</summary>
public struct Particle
{
    /// <summary>
    /// Position in the world, or relative to the emitter if particles follow it (<see cref="ParticleEmitter.Follow"/>).
    /// </summary>
    public Vector3 Position;

    public Vector3 Velocity;
    public float Size;

    /// <summary>Rotation of the picture in degrees.</summary>
    public float Angle;

    /// <summary>Change of the angle in degrees per second.</summary>
    public float Spin;

    /// <summary>Elapsed share of the lifetime: 0 when the particle appears, 1 when it vanishes.</summary>
    public float Age;

    /// <summary>Increase of <see cref="Age"/> per second.</summary>
    public float AgeRate;
}
