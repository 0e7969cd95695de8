namespace Orvane.Engine;

/// <summary>
/// Throws out particles in a burst, a stream or both. It starts anew whenever it is shown, and runs on scaled time.
/// </summary>
public sealed class ParticleEmitter : RegisteredComponent<ParticleEmitter>
{
    public ParticleLook Look;
    public ParticleFacing Facing;

    /// <summary>
    /// 0 adds light like a spark, 1 covers like smoke; between them colours stay rich on bright ground.
    /// </summary>
    public float Cover;

    /// <summary>So many at once, at the start of every round.</summary>
    public int Burst;

    /// <summary>So many a second while a round lasts.</summary>
    public float Rate;

    /// <summary>Seconds before the first round.</summary>
    public float Delay;

    /// <summary>Seconds of one round.</summary>
    public float Duration = 1;

    public bool Loop;
    public bool PlayWhenShown = true;

    /// <summary>Destroys the object once this and all emitters below it have finished.</summary>
    public bool DestroyWhenDone;

    public int MostParticles = 256;

    public EmitterShape Shape;

    /// <summary>Of a sphere, disc or ring.</summary>
    public float Radius = 0.5f;

    public Vector3 BoxSize = Vector3.One;

    /// <summary>The view whose surface emits.</summary>
    public Renderer? Surface;

    /// <summary>Where they fly, in the object's axes; left at zero, upwards or as the shape says.</summary>
    public Vector3 Direction;

    /// <summary>Degrees by which a flight may stray from that; 180 is anywhere.</summary>
    public float Spread;

    /// <summary>Whether living particles move along with the object.</summary>
    public bool Follow;

    public RandomRange Lifetime = 1;
    public RandomRange Speed = 0;

    /// <summary>The height at birth, in metres. The object's scale changes neither this nor the speed.</summary>
    public RandomRange Size = 0.2f;

    /// <summary>The size at the end, as a multiple; most of the change comes early.</summary>
    public float Growth = 1;

    /// <summary>Width as a multiple of height.</summary>
    public float Stretch = 1;

    /// <summary>Degrees at birth.</summary>
    public RandomRange Angle = 0;

    /// <summary>Degrees a second.</summary>
    public RandomRange Spin = 0;

    /// <summary>Degrees a second round the emitter's vertical.</summary>
    public float Orbit;

    /// <summary>Downwards, in metres a second squared; below 0 they rise.</summary>
    public float Gravity;

    /// <summary>How quickly they lose speed, per second.</summary>
    public float Drag;

    public Colour Colour = Colour.White;

    /// <summary>The colour at the end; left clear, it stays as it was born.</summary>
    public Colour EndColour = Colour.Clear;

    /// <summary>The share of the lifetime in which a particle appears.</summary>
    public float FadeIn;

    /// <summary>The share of the lifetime in which it vanishes.</summary>
    public float FadeOut = 0.5f;

    /// <summary>
    /// Whoever lets the camera's subject show through lets this through as well, and no other effect lies over it.
    /// </summary>
    public bool ShowsThrough;

    /// <summary>Whether the object's scale changes size and speed after all.</summary>
    public bool Scales;

    public float SpeedMultiplier = 1;
    public float SizeMultiplier = 1;

    private Particle[] particles = [];
    private int count;
    private float clock;
    private float owed;
    private bool burstDue;
    private bool hasPlayed;
    private uint dice;

    public bool IsEmitting { get; private set; }

    public bool IsAlive => IsEmitting || count > 0;

    public ReadOnlySpan<Particle> Particles => particles.AsSpan(0, count);

    /// <summary>From the space of <see cref="Particle.Position"/> to the world.</summary>
    public Matrix4x4 Space =>
        Follow
            ? Matrix4x4.CreateFromQuaternion(Owner.Rotation) with
            {
                Translation = Owner.Position,
            }
            : Matrix4x4.Identity;

    /// <summary>Begins the first round; particles that still live go on.</summary>
    public void Play() => (IsEmitting, hasPlayed, burstDue, clock, owed) = (true, true, true, -Delay, 0);

    /// <summary>No new ones; the living finish.</summary>
    public void Stop() => IsEmitting = false;

    /// <summary>Brings a loop into full flow at once, for a picture that is kept.</summary>
    public void RunIn()
    {
        const float step = 1f / 30;
        for (float left = Delay + Lifetime.Most; Loop && IsEmitting && left > 0; left -= step)
            Step(step);
    }

    public float SizeOf(in Particle particle) =>
        particle.Size * float.Lerp(Growth, 1, (1 - particle.Age) * (1 - particle.Age));

    public Vector4 ColourOf(in Particle particle)
    {
        var colour =
            EndColour == Colour.Clear
                ? Colour.ToVector()
                : Vector4.Lerp(Colour.ToVector(), EndColour.ToVector(), particle.Age);
        if (particle.Age < FadeIn)
            colour.W *= particle.Age / FadeIn;
        if (1 - particle.Age < FadeOut)
            colour.W *= (1 - particle.Age) / FadeOut;
        return colour;
    }

    internal void Step(float seconds)
    {
        if (count > 0)
            Move(seconds);
        if (IsEmitting)
            Emit(seconds);
        if (DestroyWhenDone && hasPlayed && !IsAlive && !AnyAlive(Owner))
            Owner.Destroy();
    }

    protected override void OnCreate()
    {
        base.OnCreate();

        // Its own dice: what is shown must not change the numbers that anyone else draws.
        dice = (uint)InstanceId * 2654435761 | 1;
        float rounds = Loop ? MathF.Ceiling(Lifetime.Most / MathF.Max(Duration, 0.01f)) + 1 : 1;
        int needed = (int)(Burst * rounds + Rate * (Lifetime.Most + 0.1f)) + 1;

        // One that waits for a call may be called again while its particles still live.
        particles = new Particle[PlayWhenShown ? Math.Min(needed, MostParticles) : MostParticles];
    }

    protected override void OnShown()
    {
        base.OnShown();
        if (PlayWhenShown)
            Play();
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        (IsEmitting, count) = (false, 0);
    }

    private static bool AnyAlive(SceneObject tree)
    {
        foreach (var component in tree.Components)
        {
            if (component is ParticleEmitter { IsAlive: true })
                return true;
        }

        foreach (var child in tree.ChildSpan)
        {
            if (AnyAlive(child))
                return true;
        }

        return false;
    }

    private void Move(float seconds)
    {
        float keep = MathF.Exp(-Drag * seconds);
        var fall = new Vector3(0, -Gravity * seconds, 0);
        var centre = Follow ? Vector3.Zero : Owner.Position;
        var turn = Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(Orbit * seconds));
        int kept = 0;
        foreach (ref var particle in particles.AsSpan(0, count))
        {
            particle.Age += particle.AgeRate * seconds;
            if (particle.Age >= 1)
                continue;
            particle.Velocity = particle.Velocity * keep + fall;
            particle.Position += particle.Velocity * seconds;
            particle.Angle += particle.Spin * seconds;
            if (Orbit != 0)
                particle.Position = centre + Vector3.Transform(particle.Position - centre, turn);
            particles[kept++] = particle;
        }

        count = kept;
    }

    private void Emit(float seconds)
    {
        clock += seconds;
        if (clock < 0)
            return;
        float streamed = MathF.Min(seconds, clock) - (Loop ? 0 : MathF.Max(clock - Duration, 0));
        owed += Rate * MathF.Max(streamed, 0) + (burstDue ? Burst : 0);
        burstDue = false;
        for (int due = Math.Min((int)owed, MostParticles - count); due > 0; due--)
            Bear();
        owed %= 1;
        if (Loop && clock >= Duration)
            (clock, burstDue) = (Duration > 0 ? clock % Duration : 0, true);
        else if (!Loop && (clock >= Duration || Rate <= 0))
            IsEmitting = false;
    }

    private void Bear()
    {
        if (count == particles.Length)
            Array.Resize(ref particles, Math.Min(count * 2 + 8, MostParticles));
        var (position, heading) = Shape == EmitterShape.Surface && Surface.Exists() ? OnSurface(Surface) : InShape();
        if (Direction != Vector3.Zero)
            heading = Vector3.Transform(Direction, Owner.Rotation);
        float scale = Scales ? Owner.WorldScale.X : 1;
        var velocity = Strayed(heading) * Speed.At(Roll()) * SpeedMultiplier * scale;
        if (Follow)
        {
            var back = Quaternion.Conjugate(Owner.Rotation);
            (position, velocity) = (
                Vector3.Transform(position - Owner.Position, back),
                Vector3.Transform(velocity, back)
            );
        }

        particles[count++] = new Particle
        {
            Position = position,
            Velocity = velocity,
            Size = Size.At(Roll()) * SizeMultiplier * scale,
            Angle = Angle.At(Roll()),
            Spin = Spin.At(Roll()),
            AgeRate = 1 / MathF.Max(Lifetime.At(Roll()), 1e-3f),
        };
    }

    private (Vector3 Position, Vector3 Heading) InShape()
    {
        var (sin, cos) = MathF.SinCos(Roll() * MathF.Tau);
        var heading = Shape switch
        {
            EmitterShape.Sphere => Within(Vector3.UnitY, 180),
            EmitterShape.Disc or EmitterShape.Ring => new Vector3(sin, 0, cos),
            _ => Vector3.UnitY,
        };
        var offset = Shape switch
        {
            EmitterShape.Sphere or EmitterShape.Disc => heading * Radius * MathF.Sqrt(Roll()),
            EmitterShape.Ring => heading * Radius,
            EmitterShape.Box => (new Vector3(Roll(), Roll(), Roll()) - new Vector3(0.5f)) * BoxSize,
            _ => Vector3.Zero,
        };
        return (Owner.ToWorld(offset), Vector3.Transform(heading, Owner.Rotation));
    }

    private (Vector3 Position, Vector3 Heading) OnSurface(Renderer renderer)
    {
        if (renderer.Mesh.OrNull() is not { Chunks: { Length: > 0 } chunks })
            return InShape();
        var geometry = chunks[(int)(Roll() * chunks.Length)].Levels[0];
        var corners = geometry.Indices.AsSpan((int)(Roll() * (geometry.Indices.Length / 3)) * 3, 3);
        var first = renderer.ToWorld(geometry.Vertices[corners[0]]);
        var second = renderer.ToWorld(geometry.Vertices[corners[1]]) - first;
        var third = renderer.ToWorld(geometry.Vertices[corners[2]]) - first;
        return (first + Vector3.Lerp(second, third, Roll()) * MathF.Sqrt(Roll()), Vector3.Cross(second, third));
    }

    private Vector3 Strayed(Vector3 heading) =>
        Spread > 0 || heading.LengthSquared() == 0 ? Within(heading, Spread) : Vector3.Normalize(heading);

    private Vector3 Within(Vector3 heading, float degrees)
    {
        float ahead = float.Lerp(1, MathF.Cos(float.DegreesToRadians(degrees)), Roll());
        var (sin, cos) = MathF.SinCos(Roll() * MathF.Tau);
        var aside = new Vector2(sin, cos) * MathF.Sqrt(MathF.Max(1 - ahead * ahead, 0));
        return Vector3.Transform(new Vector3(aside, ahead), Rotations.LookAlong(heading));
    }

    private float Roll()
    {
        dice ^= dice << 13;
        dice ^= dice >> 17;
        dice ^= dice << 5;
        return (dice >> 8) / 16777216f;
    }
}
