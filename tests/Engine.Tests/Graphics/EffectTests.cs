namespace Orvane.Engine.Tests;

/// <summary>Tests particle emitters and the trails of weapons.</summary>
public sealed class EffectTests : IDisposable
{
    private readonly TestClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    // A burst appears at once, and only if the emitter plays.
    [InlineData("burst='5'", 5)]
    [InlineData("burst='5' playWhenShown='false'", 0)]
    // 10 particles per second for one second. With the delay, only the first half of that second has passed.
    [InlineData("rate='10' duration='1'", 10)]
    [InlineData("rate='10' duration='1' delay='1.5'", 5)]
    // Bursts of 2 particles after 0, 0.75 and 1.5 seconds.
    [InlineData("burst='2' duration='0.75' loop='true'", 6)]
    // An emitter never has more particles than its maximum.
    [InlineData("rate='1000' loop='true' mostParticles='20'", 20)]
    public void The_settings_of_an_emitter_decide_how_many_particles_it_creates(
        string settings,
        int expectedCountAfterTwoSeconds
    )
    {
        var emitter = CreateEmitter($"lifetime='9' {settings}");

        // Each frame takes an eighth of a second, so these are two seconds.
        game.Step(frames: 16, seconds: 0.125f);

        Assert.Equal(expectedCountAfterTwoSeconds, emitter.Particles.Length);
    }

    [Fact]
    public void The_game_can_make_the_particles_of_an_emitter_faster_and_larger()
    {
        var emitter = CreateEmitter("burst='1' speed='2' size='0.5' direction='1 0 0'");
        // Make the particle three times as fast and four times as large.
        emitter.SpeedMultiplier = 3;
        emitter.SizeMultiplier = 4;
        game.Step();
        float oldX = PositionOfParticle(emitter).X;

        game.Step(frames: 1, seconds: 0.5f);

        float metresPerSecond = (PositionOfParticle(emitter).X - oldX) / 0.5f;
        Assert.Equal(2 * 3, metresPerSecond, 0.01f);
        Assert.Equal(0.5f * 4, emitter.SizeOf(emitter.Particles[0]));
    }

    [Fact]
    public void Particles_fly_in_the_direction_in_which_their_emitter_is_turned()
    {
        // The direction is forward, and the emitter is turned to the right.
        var emitter = CreateEmitter("burst='1' lifetime='9' speed='1' direction='0 0 1' rotation='0 90 0'");

        // The particle appears in the first frame. Then it flies for a second, at one metre per second.
        game.Step();
        game.Step(frames: 1, seconds: 1);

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

    [Fact]
    public void Particles_of_a_surface_appear_where_the_surface_is_in_the_current_pose()
    {
        // The body is a square with sides of one metre. In this pose, its centre is at x = 10.
        TestModels.Open(TestModels.Figure(TestModels.Slide("pose", seconds: 1, from: 10, to: 10)));
        var body = new Box3(new Vector3(9.5f, -0.5f, 0), new Vector3(10.5f, 0.5f, 0));
        var emitter = game.Make(
                """
                <model src="figure" play="pose">
                  <node name="body" id="body" />
                  <particles burst="50" shape="surface" surface="#body" speed="1" />
                </model>
                """
            )
            .Find<ParticleEmitter>()!;

        game.Step();

        Assert.Equal(50, emitter.Particles.Length);
        foreach (var particle in emitter.Particles)
        {
            Assert.True(body.DistanceTo(particle.Position) < 1e-4f);

            // The square faces -z.
            Near.Equal(-Vector3.UnitZ, Vector3.Normalize(particle.Velocity), within: 0.15f);
        }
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

        // Shortly before the end of the effect, hide it and show it again.
        effect.SetActive(false);
        effect.SetActive(true);

        game.Wait(0.9f);
        Assert.True(effect.Exists());
        game.Wait(0.2f);
        Assert.False(effect.Exists());
    }

    [Fact]
    public void A_trail_is_an_arc_even_if_the_arm_turns_within_a_single_frame()
    {
        // The trail is drawn between two points of a sword, 1 and 2 metres from the shoulder.
        var shoulder = game.Make("<object><trail position='0 0 1' to='0 0 1' seconds='0.2'/></object>");
        var trail = shoulder.Find<Trail>()!;
        game.Step();

        // Turn the arm by 120 degrees within one frame.
        shoulder.Euler = new Vector3(0, 120, 0);
        game.Step(frames: 1, seconds: 0.05f);

        Assert.True(trail.Points.Length > 10);
        // On an arc, the outer end is always 2 metres from the shoulder. On a straight line, it would come nearer.
        foreach (var point in trail.Points)
            Assert.Equal(2, point.To.Length(), 0.001f);
    }

    [Fact]
    public void An_ended_trail_vanishes_after_its_time()
    {
        var trail = game.Make("<object><trail to='0 0 1' seconds='0.2'/></object>").Find<Trail>()!;
        game.Step();
        trail.Owner.Position = Vector3.UnitX;
        game.Step();
        Assert.False(trail.Points.IsEmpty);

        trail.End();
        // Each part of this trail is visible for 0.2 seconds.
        game.Wait(0.25f);

        Assert.True(trail.Points.IsEmpty);
    }

    private static Vector3 PositionOfParticle(ParticleEmitter emitter) =>
        Vector3.Transform(emitter.Particles[0].Position, emitter.Space);

    private ParticleEmitter CreateEmitter(string settings) =>
        game.Make($"<particles {settings}/>").Get<ParticleEmitter>()!;

    /// <summary>Returns an effect of two emitters. The second one starts half a second later.</summary>
    private SceneObject CreateEffectOfOneSecond() =>
        game.Make(
            """
            <particles burst="1" lifetime="0.2" destroyWhenDone="true">
              <particles burst="1" delay="0.5" lifetime="0.5" />
            </particles>
            """
        );
}
