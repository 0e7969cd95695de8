namespace Orvane.Engine;

/// <summary>
/// Emits particles: a number of them at once, a constant stream, or both. It starts whenever its object is shown, and
/// stands still at time scale 0.
/// </summary>
public sealed class ParticleEmitter : RegisteredComponent<ParticleEmitter>
{
    public ParticleLook Look;
    public ParticleFacing Facing;

    /// <summary>
    /// How much the particles cover what is behind them: 0 only adds light like a spark, 1 covers like smoke. Values
    /// between them keep colours strong on bright ground.
    /// </summary>
    public float Cover;

    /// <summary>Number of particles that appear at once when a round begins.</summary>
    public int Burst;

    /// <summary>Number of particles per second during a round.</summary>
    public float Rate;

    /// <summary>Seconds before the first round.</summary>
    public float Delay;

    /// <summary>Length of a round in seconds.</summary>
    public float Duration = 1;

    /// <summary>True to begin another round after each one.</summary>
    public bool Loop;

    public bool PlayWhenShown = true;

    /// <summary>Destroys the object when this emitter and all emitters below it have finished.</summary>
    public bool DestroyWhenDone;

    /// <summary>Maximum number of particles at the same time.</summary>
    public int MostParticles = 256;

    public EmitterShape Shape;

    /// <summary>Radius in metres if the shape is a sphere, disc or ring.</summary>
    public float Radius = 0.5f;

    /// <summary>Size in metres if the shape is a box.</summary>
    public Vector3 BoxSize = Vector3.One;

    /// <summary>The mesh on which particles appear if the shape is a surface.</summary>
    public Renderer? Surface;

    /// <summary>
    /// Direction in which the particles fly, relative to the object. (0, 0, 0) for the direction that belongs to the
    /// shape.
    /// </summary>
    public Vector3 Direction;

    /// <summary>Largest random deviation from the direction in degrees. 180 lets particles fly anywhere.</summary>
    public float Spread;

    /// <summary>True if particles move together with the object after they have appeared.</summary>
    public bool Follow;

    /// <summary>Seconds until a particle vanishes.</summary>
    public RandomRange Lifetime = 1;

    /// <summary>Speed at the beginning in metres per second.</summary>
    public RandomRange Speed = 0;

    /// <summary>
    /// Height at the beginning in metres. The object's scale changes this only with <see cref="Scales"/>.
    /// </summary>
    public RandomRange Size = 0.2f;

    /// <summary>Size at the end compared with the beginning. Most of the change happens early.</summary>
    public float Growth = 1;

    /// <summary>Width compared with the height.</summary>
    public float Stretch = 1;

    /// <summary>Rotation of the picture at the beginning in degrees.</summary>
    public RandomRange Angle = 0;

    /// <summary>Rotation of the picture in degrees per second.</summary>
    public RandomRange Spin = 0;

    /// <summary>Movement around the vertical axis of the emitter in degrees per second.</summary>
    public float Orbit;

    /// <summary>Downward acceleration in metres per second squared. Below 0, the particles rise.</summary>
    public float Gravity;

    /// <summary>How quickly particles lose their speed: after 1 / Drag seconds, about a third is left.</summary>
    public float Drag;

    public Colour Colour = Colour.White;

    /// <summary>Colour at the end. <see cref="Colour.Clear"/> keeps the colour of the beginning.</summary>
    public Colour EndColour = Colour.Clear;

    /// <summary>Share of the lifetime in which a particle fades in.</summary>
    public float FadeIn;

    /// <summary>Share of the lifetime in which a particle fades out.</summary>
    public float FadeOut = 0.5f;

    /// <summary>
    /// True for marks that players must not miss. Other effects don't cover them, and figures that become transparent
    /// in front of the hero also show them.
    /// </summary>
    public bool ShowsThrough;

    /// <summary>True if the object's scale changes the size and speed of the particles.</summary>
    public bool Scales;

    public float SpeedMultiplier = 1;
    public float SizeMultiplier = 1;

    private Particle[] particles = [];
    private int count;

    // Seconds since the round began. Below 0 during the delay.
    private float roundTime;

    // Particles that are due, including a fraction of the next one.
    private float dueParticles;
    private bool isBurstDue;
    private bool hasPlayed;
    private uint randomState;

    public bool IsEmitting { get; private set; }

    /// <summary>True as long as particles appear or are visible.</summary>
    public bool IsAlive => IsEmitting || count > 0;

    public ReadOnlySpan<Particle> Particles => particles.AsSpan(0, count);

    /// <summary>Converts <see cref="Particle.Position"/> to world space.</summary>
    public Matrix4x4 Space
    {
        get
        {
            if (!Follow)
                return Matrix4x4.Identity;
            var matrix = Matrix4x4.CreateFromQuaternion(Owner.Rotation);
            matrix.Translation = Owner.Position;
            return matrix;
        }
    }

    /// <summary>Begins the first round. Particles that are still visible stay.</summary>
    public void Play()
    {
        IsEmitting = true;
        hasPlayed = true;
        isBurstDue = true;
        roundTime = -Delay;
        dueParticles = 0;
    }

    /// <summary>Emits no more particles. Those that are visible stay until the end of their lifetime.</summary>
    public void Stop() => IsEmitting = false;

    /// <summary>
    /// Skips the beginning of a looping effect, until as many particles are visible as usual. For pictures that are
    /// drawn only once.
    /// </summary>
    public void RunIn()
    {
        if (!Loop)
            return;
        const float step = 1f / 30;
        float secondsLeft = Delay + Lifetime.Most;
        while (IsEmitting && secondsLeft > 0)
        {
            Step(step);
            secondsLeft -= step;
        }
    }

    /// <summary>Returns the current height of a particle in metres.</summary>
    public float SizeOf(in Particle particle)
    {
        float shareLeft = 1 - particle.Age;
        return particle.Size * float.Lerp(Growth, 1, shareLeft * shareLeft);
    }

    /// <summary>Returns the current colour of a particle, with its fading in and out.</summary>
    public Vector4 ColourOf(in Particle particle)
    {
        var colour = Colour.ToVector();
        if (EndColour != Colour.Clear)
            colour = Vector4.Lerp(colour, EndColour.ToVector(), particle.Age);

        float shareLeft = 1 - particle.Age;
        if (particle.Age < FadeIn)
            colour.W *= particle.Age / FadeIn;
        if (shareLeft < FadeOut)
            colour.W *= shareLeft / FadeOut;
        return colour;
    }

    internal void Step(float seconds)
    {
        if (count > 0)
            MoveParticles(seconds);
        if (IsEmitting)
            Emit(seconds);
        if (DestroyWhenDone && hasPlayed && !IsAlive && !IsAnyAlive(Owner))
            Owner.Destroy();
    }

    protected override void OnCreate()
    {
        base.OnCreate();

        // Each emitter has its own random numbers. Otherwise an effect would change the numbers that other code gets.
        const uint hashFactor = 2654435761;
        randomState = (uint)InstanceId * hashFactor | 1;

        // An emitter that the game starts itself may start again while its particles are still visible.
        int capacity = PlayWhenShown ? Math.Min(EstimateParticleCount(), MostParticles) : MostParticles;
        particles = new Particle[capacity];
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
        IsEmitting = false;
        count = 0;
    }

    /// <summary>Returns true if any emitter on an object or below it still has particles.</summary>
    private static bool IsAnyAlive(SceneObject root)
    {
        foreach (var component in root.Components)
        {
            if (component is ParticleEmitter { IsAlive: true })
                return true;
        }

        foreach (var child in root.ChildSpan)
        {
            if (IsAnyAlive(child))
                return true;
        }

        return false;
    }

    /// <summary>Returns how many particles can be visible at the same time.</summary>
    private int EstimateParticleCount()
    {
        float minDuration = MathF.Max(Duration, 0.01f);
        float overlappingRounds = Loop ? MathF.Ceiling(Lifetime.Most / minDuration) + 1 : 1;
        return (int)(Burst * overlappingRounds + Rate * (Lifetime.Most + 0.1f)) + 1;
    }

    /// <summary>Moves all particles, and removes those whose lifetime is over.</summary>
    private void MoveParticles(float seconds)
    {
        float speedFactor = MathF.Exp(-Drag * seconds);
        var gravityChange = new Vector3(0, -Gravity * seconds, 0);
        var orbitCentre = Follow ? Vector3.Zero : Owner.Position;
        var orbitTurn = Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(Orbit * seconds));
        int keptCount = 0;
        foreach (ref var particle in particles.AsSpan(0, count))
        {
            particle.Age += particle.AgeRate * seconds;
            if (particle.Age >= 1)
                continue;

            particle.Velocity = particle.Velocity * speedFactor + gravityChange;
            particle.Position += particle.Velocity * seconds;
            particle.Angle += particle.Spin * seconds;
            if (Orbit != 0)
                particle.Position = orbitCentre + Vector3.Transform(particle.Position - orbitCentre, orbitTurn);
            particles[keptCount] = particle;
            keptCount++;
        }

        count = keptCount;
    }

    /// <summary>Adds the particles that are due in this frame, and ends the round when its time is over.</summary>
    private void Emit(float seconds)
    {
        roundTime += seconds;
        bool isDelayed = roundTime < 0;
        if (isDelayed)
            return;

        // Only the part of the frame counts that is after the delay and before the end of the round.
        float emittingSeconds = MathF.Min(seconds, roundTime);
        if (!Loop)
            emittingSeconds -= MathF.Max(roundTime - Duration, 0);
        float addedParticles = Rate * MathF.Max(emittingSeconds, 0);
        if (isBurstDue)
            addedParticles += Burst;
        dueParticles += addedParticles;
        isBurstDue = false;

        int newCount = Math.Min((int)dueParticles, MostParticles - count);
        for (int i = 0; i < newCount; i++)
            AddParticle();
        dueParticles %= 1;

        bool isRoundOver = roundTime >= Duration;
        if (Loop && isRoundOver)
        {
            roundTime = Duration > 0 ? roundTime % Duration : 0;
            isBurstDue = true;
        }
        else if (!Loop && (isRoundOver || Rate <= 0))
        {
            IsEmitting = false;
        }
    }

    /// <summary>Adds a particle with a random position, speed and size.</summary>
    private void AddParticle()
    {
        if (count == particles.Length)
            Array.Resize(ref particles, Math.Min(count * 2 + 8, MostParticles));

        var (position, direction) =
            Shape == EmitterShape.Surface && Surface.Exists() ? PickStartOnSurface(Surface) : PickStartInShape();
        if (Direction != Vector3.Zero)
            direction = Vector3.Transform(Direction, Owner.Rotation);
        float scale = Scales ? Owner.WorldScale.X : 1;
        var velocity = ApplySpread(direction) * Speed.At(NextRandom()) * SpeedMultiplier * scale;

        if (Follow)
        {
            var worldToObject = Quaternion.Conjugate(Owner.Rotation);
            position = Vector3.Transform(position - Owner.Position, worldToObject);
            velocity = Vector3.Transform(velocity, worldToObject);
        }

        particles[count] = new Particle
        {
            Position = position,
            Velocity = velocity,
            Size = Size.At(NextRandom()) * SizeMultiplier * scale,
            Angle = Angle.At(NextRandom()),
            Spin = Spin.At(NextRandom()),
            AgeRate = 1 / MathF.Max(Lifetime.At(NextRandom()), 1e-3f),
        };
        count++;
    }

    /// <summary>Returns a random start in the emitter's shape, in world space.</summary>
    private (Vector3 Position, Vector3 Direction) PickStartInShape()
    {
        var (sin, cos) = MathF.SinCos(NextRandom() * MathF.Tau);
        var direction = Shape switch
        {
            EmitterShape.Sphere => PickDirection(Vector3.UnitY, maxDegrees: 180),
            EmitterShape.Disc or EmitterShape.Ring => new Vector3(sin, 0, cos),
            _ => Vector3.UnitY,
        };
        var offset = Shape switch
        {
            // Without the root, most particles would be near the centre.
            EmitterShape.Sphere or EmitterShape.Disc => direction * Radius * MathF.Sqrt(NextRandom()),
            EmitterShape.Ring => direction * Radius,
            EmitterShape.Box => (new Vector3(NextRandom(), NextRandom(), NextRandom()) - new Vector3(0.5f)) * BoxSize,
            _ => Vector3.Zero,
        };
        return (Owner.ToWorld(offset), Vector3.Transform(direction, Owner.Rotation));
    }

    /// <summary>Returns a random start on a random triangle of the mesh, in world space.</summary>
    private (Vector3 Position, Vector3 Direction) PickStartOnSurface(Renderer renderer)
    {
        var chunks = renderer.Mesh.OrNull()?.Chunks ?? [];
        if (chunks.Length == 0)
            return PickStartInShape();

        var geometry = chunks[(int)(NextRandom() * chunks.Length)].Levels[0];
        int triangle = (int)(NextRandom() * (geometry.Indices.Length / 3));
        var corners = geometry.Indices.AsSpan(triangle * 3, 3);
        var first = renderer.ToWorld(geometry.Vertices[corners[0]]);
        var toSecond = renderer.ToWorld(geometry.Vertices[corners[1]]) - first;
        var toThird = renderer.ToWorld(geometry.Vertices[corners[2]]) - first;

        // Without the root, the points would be denser at the first corner.
        var offset = Vector3.Lerp(toSecond, toThird, NextRandom()) * MathF.Sqrt(NextRandom());
        return (first + offset, Vector3.Cross(toSecond, toThird));
    }

    /// <summary>
    /// Returns the direction with a random deviation of up to <see cref="Spread"/>, and the length 1.
    /// </summary>
    private Vector3 ApplySpread(Vector3 direction)
    {
        // A direction without length cannot be normalised, but PickDirection accepts it.
        bool hasLength = direction.LengthSquared() != 0;
        return Spread <= 0 && hasLength ? Vector3.Normalize(direction) : PickDirection(direction, Spread);
    }

    /// <summary>Returns a random direction that differs from the given one by no more than this angle.</summary>
    private Vector3 PickDirection(Vector3 centre, float maxDegrees)
    {
        // Z is the part of the result that points in the given direction, and X and Y are the part across it.
        float z = float.Lerp(1, MathF.Cos(float.DegreesToRadians(maxDegrees)), NextRandom());
        var (sin, cos) = MathF.SinCos(NextRandom() * MathF.Tau);
        var xy = new Vector2(sin, cos) * MathF.Sqrt(MathF.Max(1 - z * z, 0));
        return Vector3.Transform(new Vector3(xy, z), Rotations.LookAlong(centre));
    }

    /// <summary>Returns a random number from 0 up to 1 (xorshift).</summary>
    private float NextRandom()
    {
        randomState ^= randomState << 13;
        randomState ^= randomState >> 17;
        randomState ^= randomState << 5;
        return (randomState >> 8) / 16777216f;
    }
}
