namespace Orvane.Engine.Tests;

public class FrameAllocationTests
{
    /// <summary>Otherwise, garbage collection would interrupt the game from time to time.</summary>
    [Fact]
    public void Frames_of_a_busy_scene_allocate_no_memory()
    {
        using var game = new TestClient();
        // This scene has 2,000 objects. The first one is a figure that walks around.
        var walker = BusyWorld.Build().Children[0];

        // The scene has no effects, so add sparks to the figure, and a trail to one of its bones.
        walker.Add(
            new ParticleEmitter
            {
                Burst = 10,
                Rate = 200,
                Loop = true,
                Speed = 1,
            }
        );
        walker.FindDescendant("bone9")!.Add<Trail>();
        var oldPosition = walker.Position;

        long allocatedBytes = game.BytesAllocatedInFrames(600);

        Assert.Equal(0, allocatedBytes);
        // This only proves something if the scene was not standing still.
        Assert.NotEqual(oldPosition, walker.Position);
    }
}
