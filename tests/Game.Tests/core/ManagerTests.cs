namespace Orvane.Game.Tests;

public sealed class ManagerTests : IDisposable
{
    private readonly TestClient game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_manager_is_created_once_survives_scene_changes_and_is_not_updated()
    {
        var manager = Curious.a_inst;
        game.AddLayouts(("scenes/empty", "<scene />"));
        Scenes.Load("empty");
        game.Step(2);

        Assert.Same(manager, manager.FoundWhileCreated);
        Assert.Same(manager, Curious.a_inst);
        Assert.Equal(0, manager.Frames);
    }

    [Fact]
    public void A_manager_placed_in_the_scene_is_used_until_it_is_destroyed()
    {
        var placed = new SceneObject("placed").Add<KQ_Manager>();
        Assert.Same(placed, KQ_SingletonOBJ<KQ_Manager>.a_inst);

        KQ_SingletonOBJ<KQ_Manager>.Destroy();
        Assert.NotSame(placed, KQ_SingletonOBJ<KQ_Manager>.a_inst);
        game.Step();
        Assert.Single(Scenes.FindAll<KQ_Manager>());
    }

    private sealed class Curious : KQ_SimpleMGR
    {
        public static Curious a_inst => KQ_SingletonOBJ<Curious>.a_inst;

        public Curious? FoundWhileCreated { get; private set; }

        public int Frames { get; private set; }

        protected override void OnCreate()
        {
            base.OnCreate();
            FoundWhileCreated = a_inst;
        }

        protected override void OnFrame()
        {
            base.OnFrame();
            Frames++;
        }
    }
}
