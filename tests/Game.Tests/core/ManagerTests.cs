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
        // While the sample manager is being created, it already reads a_inst. This must not create a second manager.
        var manager = SampleManager.a_inst;

        Assert.Same(manager, manager.FoundWhileCreated);
    }

    /// <summary>A simple manager only acts when it is called, so frames must not spend time on it.</summary>
    [Fact]
    public void OnFrame_of_a_simple_manager_is_never_called()
    {
        var manager = SampleManager.a_inst;

        game.Step(2);

        Assert.Equal(0, manager.CallsOfOnFrame);
    }

    [Fact]
    public void A_manager_that_a_scene_contains_is_used_until_it_is_destroyed()
    {
        // Usually, the first use of a_inst creates the manager.
        var managerOfScene = new SceneObject("manager").Add<KQ_Manager>();
        Assert.Same(managerOfScene, KQ_SingletonOBJ<KQ_Manager>.a_inst);

        KQ_SingletonOBJ<KQ_Manager>.Destroy();

        // Now the manager is created as usual.
        var newManager = KQ_SingletonOBJ<KQ_Manager>.a_inst;
        Assert.NotSame(managerOfScene, newManager);

        // Objects are destroyed at the end of a frame. Then only the new manager is left.
        game.Step();
        Assert.Equal([newManager], Scenes.FindAll<KQ_Manager>());
    }

    private sealed class SampleManager : KQ_SimpleMGR
    {
        public static SampleManager a_inst => KQ_SingletonOBJ<SampleManager>.a_inst;

        public SampleManager? FoundWhileCreated { get; private set; }

        public int CallsOfOnFrame { get; private set; }

        protected override void OnCreate()
        {
            base.OnCreate();
            FoundWhileCreated = a_inst;
        }

        protected override void OnFrame()
        {
            base.OnFrame();
            CallsOfOnFrame++;
        }
    }
}
