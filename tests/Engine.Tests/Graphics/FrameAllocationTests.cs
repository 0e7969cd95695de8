namespace Orvane.Engine.Tests;

public class FrameAllocationTests
{
    [Fact]
    public void A_busy_scene_allocates_nothing_per_frame()
    {
        using var game = new TestClient();
        var root = BusyWorld.Build();
        var walker = root.Children[0];
        walker.Add(
            new ParticleEmitter
            {
                Rate = 200,
                Loop = true,
                Burst = 10,
                Speed = 1,
            }
        );
        walker.FindDescendant("bone9")!.Add<Trail>();
        var before = walker.Position;

        Assert.Equal(0, game.BytesOfFrames(600));
        Assert.NotEqual(before, walker.Position);
    }
}
