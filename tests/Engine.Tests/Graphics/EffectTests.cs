namespace Orvane.Engine.Tests;

public sealed class EffectTests : IDisposable
{
    private readonly TestClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData("burst='5'", 5)]
    [InlineData("rate='10' duration='1'", 10)]
    [InlineData("rate='10' duration='1' delay='1.5'", 5)]
    [InlineData("burst='2' duration='0.75' loop='true'", 6)]
    [InlineData("rate='1000' loop='true' mostParticles='20'", 20)]
    [InlineData("burst='5' playWhenShown='false'", 0)]
    public void A_particle_emitter_creates_the_expected_number_of_particles(string settings, int count)
    {
        var emitter = Emitter($"lifetime='9' {settings}");
        game.Step(16, 0.125f);
        Assert.Equal(count, emitter.Particles.Length);
    }

    [Theory]
    [InlineData(false, 0)]
    [InlineData(true, 7)]
    public void Multipliers_scale_particles_and_only_following_particles_move_with_the_emitter(
        bool follow,
        float height
    )
    {
        var emitter = Emitter($"burst='1' speed='2' size='0.5' direction='0 0 1' rotation='0 90 0' follow='{follow}'");
        (emitter.SpeedMultiplier, emitter.SizeMultiplier) = (3, 4);
        game.Step();
        emitter.Owner.Position = new Vector3(0, 7, 0);
        game.Step(1, 0.5f);
        Near.Equal(new Vector3(3, height, 0), Vector3.Transform(emitter.Particles[0].Position, emitter.Space));
        Assert.Equal(2, emitter.SizeOf(emitter.Particles[0]));
    }

    [Fact]
    public void Surface_particles_start_on_the_current_pose_of_the_mesh()
    {
        TestModels.Open(TestModels.Figure(TestModels.Slide("pose", 1, 10, 10)));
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

        var square = new Box3(new Vector3(9.5f, -0.5f, 0), new Vector3(10.5f, 0.5f, 0));
        Assert.Equal(50, emitter.Particles.Length);
        Assert.All(emitter.Particles.ToArray(), particle =>
            Assert.True(square.DistanceTo(particle.Position) < 1e-4f && particle.Velocity.Z < -0.99f)
        );
    }

    [Fact]
    public void An_effect_restarts_when_shown_again_and_is_destroyed_after_its_last_part()
    {
        var effect = game.Make(
            "<particles burst='1' lifetime='0.2' destroyWhenDone='true'><particles burst='1' delay='0.5' "
                + "lifetime='0.5'/></particles>"
        );
        game.Wait(0.9f);
        effect.SetActive(false);
        effect.SetActive(true);
        game.Wait(0.9f);
        Assert.True(effect.Exists());
        game.Wait(0.2f);
        Assert.False(effect.Exists());
    }

    [Fact]
    public void A_trail_draws_the_arc_of_a_joint_that_turns_within_one_frame()
    {
        var shoulder = game.Make("<object><trail position='0 0 1' to='0 0 1' seconds='0.2'/></object>");
        var trail = shoulder.Find<Trail>()!;
        game.Step();
        shoulder.Euler = new Vector3(0, 120, 0);
        game.Step(1, 0.05f);
        Assert.True(trail.Points.Length > 10);
        Assert.All(trail.Points.ToArray(), point => Assert.Equal(2, point.To.Length(), 0.001f));

        trail.End();
        game.Wait(0.25f);
        Assert.True(trail.Points.IsEmpty);
    }

    private ParticleEmitter Emitter(string settings) => game.Make($"<particles {settings}/>").Get<ParticleEmitter>()!;
}
