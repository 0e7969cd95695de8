namespace Orvane.Engine.Tests;

/// <summary>Tests particle emitters and the trails of weapons.</summary>
public sealed class EffectTests : IDisposable
{
    private readonly TestClient game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void An_emitter_creates_a_burst_of_particles_if_it_plays()
    {
        Assert.Equal(5, CountParticlesAfterTwoSeconds("burst='5'"));
        Assert.Equal(0, CountParticlesAfterTwoSeconds("burst='5' playWhenShown='false'"));
    }

    [Fact]
    public void An_emitter_creates_particles_at_its_rate_until_its_duration_is_over()
    {
        Assert.Equal(10, CountParticlesAfterTwoSeconds("rate='10' duration='1'"));
    }

    [Fact]
    public void An_emitter_starts_after_its_delay()
    {
        // 10 particles per second, for one second. After the delay, only the first half of this second has passed.
        Assert.Equal(5, CountParticlesAfterTwoSeconds("rate='10' duration='1' delay='1.5'"));
    }

    [Fact]
    public void A_looping_emitter_repeats_its_burst_after_each_duration()
    {
        // A burst of 2 particles after 0, 0.75 and 1.5 seconds.
        Assert.Equal(2 + 2 + 2, CountParticlesAfterTwoSeconds("burst='2' duration='0.75' loop='true'"));
    }

    [Fact]
    public void An_emitter_never_has_more_particles_than_its_maximum()
    {
        Assert.Equal(20, CountParticlesAfterTwoSeconds("rate='1000' loop='true' mostParticles='20'"));
    }

    [Fact]
    public void The_game_can_make_the_particles_of_an_emitter_faster()
    {
        var emitter = CreateEmitter("burst='1' lifetime='9' speed='2' direction='1 0 0'");
        emitter.SpeedMultiplier = 3;
        // The particle appears in this frame.
        game.Step();
        var start = PositionOfParticle(emitter);

        game.Step(frames: 1, secondsPerFrame: 1);

        // Instead of 2 metres, it has moved 3 times as far.
        Near.Equal(start + new Vector3(2 * 3, 0, 0), PositionOfParticle(emitter), within: 0.01f);
    }

    [Fact]
    public void The_game_can_make_the_particles_of_an_emitter_larger()
    {
        var emitter = CreateEmitter("burst='1' size='0.5'");
        emitter.SizeMultiplier = 4;

        game.Step();

        Assert.Equal(0.5f * 4, emitter.SizeOf(emitter.Particles[0]));
    }

    [Fact]
    public void Particles_fly_in_the_direction_in_which_their_emitter_is_turned()
    {
        // The direction is forward, and the emitter is turned to the right.
        var emitter = CreateEmitter("burst='1' lifetime='9' speed='1' direction='0 0 1' rotation='0 90 0'");

        // The particle appears in the first frame. Then it flies for a second, at one metre per second.
        game.Step();
        game.Step(frames: 1, secondsPerFrame: 1);

        Near.Equal(new Vector3(1, 0, 0), PositionOfParticle(emitter));
    }

    [Theory]
    [InlineData("false", 0)]
    [InlineData("true", 7)]
    public void Particles_stay_behind_when_their_emitter_moves_unless_they_follow_it(
        string follow,
        float expectedHeight
    )
    {
        var emitter = CreateEmitter($"burst='1' speed='0' follow='{follow}'");
        game.Step();

        // Move the emitter up by 7 metres.
        emitter.Owner.Position = new Vector3(0, 7, 0);
        game.Step();

        Assert.Equal(expectedHeight, PositionOfParticle(emitter).Y, 0.001f);
    }

    /// <summary>For example, the flames of a burning figure must stay on its body.</summary>
    [Fact]
    public void Particles_on_a_body_appear_where_an_animation_has_moved_it()
    {
        // The body is a flat square with sides of one metre. An animation has moved it to x = 10.
        var emitter = CreateBurstOnBody(particles: 50, bodyX: 10);
        var body = new Box3(new Vector3(9.5f, -0.5f, 0), new Vector3(10.5f, 0.5f, 0));

        Assert.Equal(50, emitter.Particles.Length);
        foreach (var particle in emitter.Particles)
            Assert.Equal(0, body.DistanceTo(particle.Position), 1e-4f);
    }

    [Fact]
    public void Particles_on_the_body_of_a_figure_fly_away_from_its_surface()
    {
        // The body is a flat square that faces -z.
        var emitter = CreateBurstOnBody(particles: 50, bodyX: 0);

        Assert.Equal(50, emitter.Particles.Length);
        foreach (var particle in emitter.Particles)
            Near.Equal(-Vector3.UnitZ, Vector3.Normalize(particle.Velocity), within: 0.15f);
    }

    [Fact]
    public void An_effect_is_destroyed_when_its_last_particle_has_vanished()
    {
        var effect = CreateEffectOfOneSecond();

        // The last particle vanishes after one second.
        game.Wait(0.9f);
        Assert.True(effect.Exists());

        game.Wait(0.2f);
        Assert.False(effect.Exists());
    }

    [Fact]
    public void An_effect_starts_again_when_it_is_shown_again()
    {
        var effect = CreateEffectOfOneSecond();
        game.Wait(0.9f);

        // Shortly before its end, hide the effect and show it again.
        effect.SetActive(false);
        effect.SetActive(true);

        // From now on, it takes another second until the effect is over and destroyed.
        game.Wait(0.9f);
        Assert.True(effect.Exists());
        game.Wait(0.2f);
        Assert.False(effect.Exists());
    }

    /// <summary>A fast attack takes only a few frames. Straight lines between them would look like a polygon.</summary>
    [Fact]
    public void The_trail_of_a_sword_is_round_even_if_the_arm_turns_within_a_single_frame()
    {
        // The hand is one metre from the shoulder, and the tip of the sword is another metre further away.
        var shoulder = game.CreateFromLayout(
            "<object><trail name='hand' position='0 0 1' to='0 0 1' seconds='0.2'/></object>"
        );
        var trail = shoulder.Find<Trail>()!;
        game.Step();

        // Turn the arm by 120 degrees within one frame.
        shoulder.Euler = new Vector3(0, 120, 0);
        game.Step(frames: 1, secondsPerFrame: 0.05f);

        // The two frames alone would only give two points, with a straight line between them.
        Assert.True(trail.Points.Length > 10);
        // On a round trail, the tip is always 2 metres from the shoulder.
        foreach (var point in trail.Points)
            Assert.Equal(2, point.To.Length(), 0.001f);
    }

    [Fact]
    public void A_trail_vanishes_soon_after_it_has_ended()
    {
        // Each piece of the trail is visible for 0.2 seconds.
        var trail = game.CreateFromLayout("<object><trail to='0 0 1' seconds='0.2'/></object>").Find<Trail>()!;
        game.Step();
        // Move the object, so that it draws a trail.
        trail.Owner.Position = Vector3.UnitX;
        game.Step();
        Assert.False(trail.Points.IsEmpty);

        trail.End();
        game.Wait(0.25f);

        Assert.True(trail.Points.IsEmpty);
    }

    private static Vector3 PositionOfParticle(ParticleEmitter emitter) =>
        Vector3.Transform(emitter.Particles[0].Position, emitter.Space);

    private ParticleEmitter CreateEmitter(string settings) =>
        game.CreateFromLayout($"<particles {settings}/>").Get<ParticleEmitter>()!;

    private int CountParticlesAfterTwoSeconds(string settings)
    {
        var emitter = CreateEmitter($"lifetime='9' {settings}");
        game.Step(frames: 16, secondsPerFrame: 2f / 16);
        return emitter.Particles.Length;
    }

    /// <summary>
    /// Returns particles that have just appeared on the body of a figure, after an animation has moved the body.
    /// </summary>
    private ParticleEmitter CreateBurstOnBody(int particles, float bodyX)
    {
        TestModels.Open(TestModels.Figure(TestModels.Slide("pose", seconds: 1, from: bodyX, to: bodyX)));
        var figure = game.CreateFromLayout(
            $"""
            <model src="figure" play="pose">
              <node name="body" id="body" />
              <particles burst="{particles}" shape="surface" surface="#body" speed="1" />
            </model>
            """
        );
        game.Step();
        return figure.Find<ParticleEmitter>()!;
    }

    /// <summary>Returns an effect of two emitters. The second one starts half a second later.</summary>
    private SceneObject CreateEffectOfOneSecond() =>
        game.CreateFromLayout(
            """
            <particles burst="1" lifetime="0.2" destroyWhenDone="true">
              <particles burst="1" delay="0.5" lifetime="0.5" />
            </particles>
            """
        );
}
