namespace Orvane.Art.Monsters;

/// <summary>
/// Base class of all monsters. It creates most of the animation clips from a few poses that each subclass defines.
/// </summary>
internal abstract partial class Monster(string name, Skeleton bones, float shadowRadius)
{
    private const float DashFactor = 1.6f;
    private const float HeavyFrom = 1.3f;
    private const float EntranceSeconds = 1.8f;

    private Figure figure = null!;

    public string Name => BossLook?.Name ?? name;

    /// <summary>Leaves out horns, crowns and hair, so that a boss can have other ornaments on the head.</summary>
    public bool OmitsHeadgear { get; set; }

    protected Skeleton Bones { get; } = bones;

    /// <summary>Walking speed in metres per second.</summary>
    protected virtual float Speed => 3;

    protected abstract float GaitSeconds { get; }

    /// <summary>Makes heavy monsters slow: at 1.5, most animations take 50 % longer than at 1.</summary>
    protected virtual float Heaviness => 1;

    protected virtual float ExtraSpacing => 0;

    protected virtual int FootstepsPerCycle => 2;

    /// <summary>
    /// Height in metres from which the monster drops when it appears. If the height is negative, the monster breaks out
    /// of the ground instead.
    /// </summary>
    protected virtual float EntranceHeight => -Bones.Docks.Max(dock => dock.Position.Y);

    /// <summary>Heavy monsters do not fall down when they are hit.</summary>
    private bool IsHeavy => Heaviness >= HeavyFrom;

    protected abstract Pose Stance { get; }

    protected abstract Pose Crouch { get; }

    protected abstract Pose Roar { get; }

    protected virtual Pose Boast => Roar;

    protected virtual CameraAngle BoastCamera => new(FromDegrees: 26, ToDegrees: -10, DegreesFromAbove: -3);

    protected virtual (Pose Pose, CameraAngle Camera)[] NumberedBoasts => [(Boast, BoastCamera)];

    protected abstract Pose Recoiling { get; }

    /// <summary>Pose in the air after a heavy hit.</summary>
    protected abstract Pose Thrown { get; }

    protected abstract Pose Dead { get; }

    protected virtual WeaponTrail[] Trails => [];

    /// <summary>
    /// Each attack must reach as far as <see cref="Campaign.MonsterKind.Reach"/> plus the radius of the monster.
    /// Otherwise, the monster attacks enemies that it cannot hit.
    /// </summary>
    protected abstract Attack[] Attacks { get; }

    public Figure CreateFigure()
    {
        figure = new(Name, Bones)
        {
            ShadowRadius = shadowRadius,
            Role = Role.Monster,
            EffectTint = BossLook?.Tint,
        };
        Body.AddPlaced(Vector3.Zero, Quaternion.Identity, Centimetre, ModelBody);
        if (BossLook != null)
            Body.AddPlaced(Vector3.Zero, Quaternion.Identity, Centimetre, () => ApplyBossLook(BossLook));
        figure.Portrait = PortraitOf(boast: 1);
        figure.Trails.AddRange(Trails);
        figure.Speeds = (Speed, Speed * DashFactor);
        figure.IsHeavy = IsHeavy;
        figure.ExtraSpacing = ExtraSpacing;
        AddMotions();
        AddAttacks();
        return figure;
    }

    public Portrait PortraitOf(int boast) =>
        Portrait.Of(Bones, Body, NumberedBoasts[boast - 1].Pose, NumberedBoasts[boast - 1].Camera);

    /// <summary>Creates a swing that hits enemies up to "reach" metres in front of the monster.</summary>
    /// <param name="roll">
    /// Direction of the swing in degrees: 0 is to the monster's left, 90 is down, and 180 is to its right.
    /// </param>
    protected static Attack BasicAttack(float reach, float roll, HitReaction? impact = null) =>
        new(Zone.Arc(reach), impact ?? HitReaction.Scratch, EffectLayers.Slash(roll, layers: 1))
        {
            TravelMetres = 0.2f,
        };

    /// <summary>
    /// Creates the hit at the end of a grab, when the monster throws the enemy to the ground. It hits everyone near the
    /// point where the enemy lands, "distance" metres in front of the monster.
    /// </summary>
    protected static Attack ThrowDown(float distance) =>
        new(Zone.Ahead(distance, radius: 1.6f), Reaction: HitReaction.KnockDown, EffectLayers.Shock, EffectLayers.Dust)
        {
            Sound = "skill_slam",
            CameraShakeDegrees = 1.2f,
        };

    protected abstract void ModelBody();

    protected abstract Pose BreathingPose(float phase);

    protected abstract Pose GaitPose(float phase, float distance);

    /// <summary>
    /// In this order: the normal attacks "attack" and "attack_1", the strong attacks "skill" and "skill_1", and "grab"
    /// if the monster can lift enemies.
    /// </summary>
    protected abstract Motion[] AttackMotions();

    protected virtual Motion Die() =>
        new Motion("die", Stance)
            .Keyframe(0.08f * Heaviness, Recoiling, Ease.Out)
            .Keyframe(0.3f * Heaviness, Thrown)
            .Keyframe(0.52f * Heaviness, Dead, Ease.In)
            .ShowEffect(0.52f * Heaviness, "fx_dust")
            .Keyframe(0.63f * Heaviness, Pose.Mix(Dead, Thrown, share: 0.14f), Ease.Out)
            .Keyframe(0.76f * Heaviness, Dead, Ease.In)
            .Keyframe(1.1f * Heaviness, Dead);

    protected virtual Motion StartBoast(Motion motion) => motion.Keyframe(0.3f * Heaviness, Crouch);

    protected static Motion ShakeHead(Motion motion, Pose pose, float seconds)
    {
        const float beat = 0.11f;
        for (int i = 0; i < seconds / beat; i++)
        {
            motion.Keyframe(
                motion.Length + beat,
                pose + Pose.Rest.Turn("head", pitch: 0, yaw: i % 2 * 14 - 7, roll: i % 2 * 8 - 4)
            );
        }
        return motion;
    }

    private static Motion Dissolve(Motion dying) =>
        dying
            .Event(dying.Length - 0.25f, "ChangeMaterials(1)")
            .ShowEffect(dying.Length - 0.25f, "fx_death")
            .Keyframe(dying.Length + 0.45f, dying.PoseAt(dying.Length));

    private string SoundName(string kind) => $"{name}_{kind}";

    private void AddMotions() =>
        figure.Motions.AddRange([
            Motion.Loop("idle", 2 * Heaviness, phase => Stance + BreathingPose(phase)),
            CreateGait("move", GaitSeconds, Speed),
            CreateGait("dash", GaitSeconds * 0.78f, Speed * DashFactor),
            CreateGait("ui_enter", GaitSeconds, Speed, cycles: (int)MathF.Round(EntranceSeconds / GaitSeconds)),
            Motion.Loop("ui_sit", 3 * Heaviness, phase => Crouch + BreathingPose(phase)),
            LookAround(),
            Dodge(),
            Spawn(),
            Grabbed(),
            Fall().PlaySound(0.1f, SoundName("die")),
            Emote().PlaySound(0.4f * Heaviness, SoundName("attack")),
            .. NumberedBoasts.Select((boast, i) => CreateBoast($"emote_{i + 1}", boast.Pose)),
            Hit().PlaySound(0.02f, SoundName("hurt")),
            PowerHit().PlaySound(0.02f, SoundName("hurt")),
            Launched(),
            Stunned(),
            Dissolve(Die()).PlaySound(0.02f, SoundName("die")),
            Die().HoldLastPose("dead"),
        ]);

    private void AddAttacks()
    {
        foreach (var (motion, attack) in AttackMotions().Zip(Attacks.Select(AsBossAttack)))
        {
            // Give players time to leave the area that will be hit.
            if (BossLook != null && attack.HasWarning)
                motion.DelayFirstHit(BossWarningSeconds);
            motion.PlaySound(Math.Max(0, motion.HitWindows[0].From - 0.2f * Heaviness), SoundName("attack"));
            if (attack.Projectile == null)
                motion.WithSwingSounds(IsHeavy ? "swing_heavy" : "swing_2");
            figure.AddAttack(motion, attack);
        }
    }

    private Motion CreateGait(string clip, float secondsPerCycle, float speed, int cycles = 1)
    {
        float distance = speed * secondsPerCycle;
        return Motion
            .Loop(clip, secondsPerCycle * cycles, phase => LevelFeet(GaitPose(phase * cycles % 1, distance)))
            .AtSpeed(speed)
            .WithFootsteps(FootstepsPerCycle * cycles, IsHeavy);
    }

    /// <summary>
    /// Reduces the tilt of the feet while a heavy monster walks. Otherwise, its long toes would sink into the ground.
    /// </summary>
    private Pose LevelFeet(Pose pose)
    {
        foreach (var leg in Bones.Limbs.Where(limb => limb.Tool == null))
        {
            string foot = Bones.Bones[leg.End].Name;
            float pitch = pose[foot, Channel.Aim].X;
            pose = pose.Aim(foot, pitch / (Heaviness * Heaviness));
        }
        return pose;
    }

    private Motion Dodge() =>
        new Motion("dodge", Stance)
            .Keyframe(0.08f * Heaviness, Crouch)
            .Keyframe(0.25f * Heaviness, Pose.Mix(Stance, Recoiling, share: 0.4f).RaisedBy(0.35f), Ease.Out)
            .Keyframe(0.4f * Heaviness, Stance, Ease.In)
            .ShowEffect(0.4f * Heaviness, "fx_dust")
            .Keyframe(0.48f * Heaviness, Crouch, Ease.Out)
            .Keyframe(0.7f * Heaviness, Stance)
            .Travel(0.08f * Heaviness, metres: -2, 0.32f * Heaviness);

    private Motion Emote()
    {
        var motion = ShakeHead(
            new Motion("emote", Stance)
                .Keyframe(0.3f * Heaviness, Crouch)
                .Keyframe(0.55f * Heaviness, Roar, Ease.Overshoot),
            Roar,
            0.6f * Heaviness
        );
        return motion.Keyframe(motion.Length + 0.45f * Heaviness, Stance).Event(0.55f * Heaviness, "Speech()");
    }

    private Motion CreateBoast(string clip, Pose boast)
    {
        const float holdSeconds = 1.3f;
        var motion = StartBoast(new Motion(clip, Stance));
        float boastTime = motion.Length + 0.25f * Heaviness;
        motion
            .Keyframe(boastTime, boast, Ease.Overshoot)
            .PlaySound(boastTime - 0.15f * Heaviness, SoundName("attack"))
            .Event(boastTime, "Speech()");
        ShakeHead(motion, boast, holdSeconds);
        return motion.Keyframe(motion.Length + 0.45f * Heaviness, Stance);
    }

    private Motion Spawn()
    {
        bool breaksOutOfGround = EntranceHeight < 0;
        var firstPose = (breaksOutOfGround ? Crouch : Roar).RaisedBy(EntranceHeight);
        var motion = new Motion("spawn", firstPose) { IgnoresGroundUntil = breaksOutOfGround ? 0.4f * Heaviness : 0 };
        motion.ShowEffect(0, "fx_spawn");
        if (breaksOutOfGround)
            motion.Keyframe(0.4f * Heaviness, Roar.RaisedBy(0.3f / Heaviness), Ease.Out);
        return motion
            .Keyframe(0.56f * Heaviness, Stance, Ease.In)
            .ShowEffect(0.56f * Heaviness, "fx_dust")
            .Keyframe(0.68f * Heaviness, Crouch, Ease.Out)
            .Keyframe(1.05f * Heaviness, Stance);
    }

    private Motion Hit() =>
        new Motion("hit", Stance)
            .Keyframe(0.07f, Pose.Mix(Stance, Recoiling, 1 / Heaviness), Ease.Out)
            .Keyframe(0.28f, Pose.Mix(Stance, Crouch, share: 0.25f))
            .Keyframe(0.45f, Stance);

    private Motion PowerHit() => KnockedDown("power_hit", height: 0.25f, extraAirSeconds: 0);

    private Motion Launched() =>
        KnockedDown("power_hit_1", height: 1.9f, extraAirSeconds: 0.5f).PlaySound(0.02f, SoundName("hurt"));

    private Motion KnockedDown(string clip, float height, float extraAirSeconds)
    {
        var motion = new Motion(clip, Stance).Keyframe(0.08f, Recoiling, Ease.Out);
        if (IsHeavy)
        {
            motion.Keyframe(0.3f, Pose.Mix(Stance, Recoiling, share: 1.2f)).Keyframe(0.65f, Crouch);
            return ShakeHead(motion, Crouch, seconds: 0.3f).Keyframe(1.4f, Stance);
        }

        var lying = Pose.Mix(Dead, Thrown, share: 0.06f);
        return motion
            .Keyframe(0.26f + extraAirSeconds / 2, Thrown.RaisedBy(height), Ease.Out)
            .Keyframe(0.48f + extraAirSeconds, lying, Ease.In)
            .ShowEffect(0.48f + extraAirSeconds, "fx_dust")
            .Keyframe(0.58f + extraAirSeconds, Pose.Mix(Dead, Thrown, share: 0.22f), Ease.Out)
            .Keyframe(0.72f + extraAirSeconds, lying, Ease.In)
            .Keyframe(0.85f + extraAirSeconds, lying)
            .Keyframe(1.05f + extraAirSeconds, Pose.Mix(Dead, Crouch, share: 0.5f).RaisedBy(0.26f), Ease.Out)
            .Keyframe(1.22f + extraAirSeconds, Crouch, Ease.In)
            .Keyframe(1.5f + extraAirSeconds, Stance);
    }

    private Motion Stunned()
    {
        var motion = new Motion("power_hit_2", Stance)
            .Keyframe(0.08f, Recoiling, Ease.Out)
            .PlaySound(0.02f, SoundName("hurt"))
            .ShowEffect(0.1f, "fx_stun");
        var bentForwards = Pose.Mix(Stance, Crouch, share: 0.6f);
        int swayCount = IsHeavy ? 3 : 4;
        for (int sway = 1; sway <= swayCount; sway++)
        {
            float headRoll = sway % 2 * 36 - 18;
            motion.Keyframe(sway * 0.4f, bentForwards + Pose.Rest.Turn("head", pitch: 18, yaw: 0, headRoll));
        }
        return motion.Keyframe(motion.Length + 0.3f, Stance);
    }

    private Motion LookAround() =>
        new Motion("ui_sit_action", Crouch)
            .Keyframe(
                0.4f * Heaviness,
                Pose.Mix(Crouch, Stance, share: 0.3f) + Pose.Rest.Turn("head", pitch: -8, yaw: -30)
            )
            .Keyframe(1 * Heaviness, Pose.Mix(Crouch, Stance, share: 0.3f) + Pose.Rest.Turn("head", pitch: -8, yaw: 30))
            .Keyframe(1.5f * Heaviness, Crouch);

    private Pose KickingPose(int kick) => Pose.Mix(Thrown, kick % 2 == 0 ? Crouch : Roar, share: 0.4f).RaisedBy(0.2f);

    private Motion Grabbed()
    {
        // Heavy monsters are not slower here, because the times must match the attacker's clip "grab".
        var motion = new Motion("grabbed", Stance).PlaySound(0.28f, SoundName("hurt"));
        for (int kick = 1; kick <= 6; kick++)
            motion.Keyframe(kick * 0.18f, KickingPose(kick));
        return motion.Keyframe(1.3f, Crouch, Ease.In).Keyframe(1.55f, Stance);
    }

    private Motion Fall() =>
        new Motion("fall", Stance) { IgnoresGroundUntil = float.MaxValue }
            .Keyframe(0.3f, KickingPose(1), Ease.Out)
            .Keyframe(1.2f, Thrown.RaisedBy(-8), Ease.In);
}
