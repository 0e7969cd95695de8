namespace Orvane.Game.Tests;

/// <summary>Tests managers: components of which there is one in the whole game.</summary>
public sealed class ManagerTests : IDisposable
{
    private readonly TestClient game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_manager_is_created_once_and_stays_when_the_scene_changes()
    {
        var manager = SampleManager.a_inst;

        game.AddLayouts(("scenes/empty", "<scene />"));
        Scenes.Load("empty");
        game.Step(2);

        Assert.Same(manager, SampleManager.a_inst);
    }

    [Fact]
    public void A_manager_can_be_used_while_it_is_being_created()
    {
        var manager = SampleManager.a_inst;

        // The sample has asked for itself while it was being created.
        Assert.Same(manager, manager.FoundWhileCreated);
    }

    /// <summary>The sample is a simple manager. Only other managers have something to do in each frame.</summary>
    [Fact]
    public void A_simple_manager_does_not_run_in_each_frame()
    {
        var manager = SampleManager.a_inst;

        game.Step(2);

        Assert.Equal(0, manager.FrameCount);
    }

    [Fact]
    public void A_manager_that_a_scene_contains_is_used_until_it_is_destroyed()
    {
        var managerOfScene = new SceneObject("manager").Add<KQ_Manager>();
        Assert.Same(managerOfScene, KQ_SingletonOBJ<KQ_Manager>.a_inst);

        KQ_SingletonOBJ<KQ_Manager>.Destroy();

        // The game creates a new one as soon as it is needed, and only that one is left.
        var newManager = KQ_SingletonOBJ<KQ_Manager>.a_inst;
        Assert.NotSame(managerOfScene, newManager);
        game.Step();
        Assert.Equal([newManager], Scenes.FindAll<KQ_Manager>());
    }

    private sealed class SampleManager : KQ_SimpleMGR
    {
        public static SampleManager a_inst => KQ_SingletonOBJ<SampleManager>.a_inst;

        public SampleManager? FoundWhileCreated { get; private set; }

        public int FrameCount { get; private set; }

        protected override void OnCreate()
        {
            base.OnCreate();
            FoundWhileCreated = a_inst;
        }

        protected override void OnFrame()
        {
            base.OnFrame();
            FrameCount++;
        }
    }
}
