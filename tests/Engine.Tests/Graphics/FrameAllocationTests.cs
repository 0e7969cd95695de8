namespace Orvane.Engine.Tests;

public class FrameAllocationTests
{
    /// <summary>Otherwise, garbage collection would interrupt the game from time to time.</summary>
    [Fact]
    public void Frames_of_a_busy_scene_allocate_no_memory()
    {
        using var game = new TestClient();
        // The scene has 2,000 objects. The first one walks around, and also gets sparks and a trail here.
        var walker = BusyWorld.Build().Children[0];
        var sparks = new ParticleEmitter
        {
            Burst = 10,
            Rate = 200,
            Loop = true,
            Speed = 1,
        };
        walker.Add(sparks);
        walker.FindDescendant("bone9")!.Add<Trail>();
        var oldPosition = walker.Position;

        Assert.Equal(0, game.BytesOfFrames(600));

        // The measurement only proves something if the scene was not standing still.
        Assert.NotEqual(oldPosition, walker.Position);
    }
}
