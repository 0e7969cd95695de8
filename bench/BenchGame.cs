using Orvane.Game;
using Orvane.Service;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>A game without a window. It has a data folder of its own, and all content is open.</summary>
public sealed class BenchGame : TestClient
{
    private readonly TempFolder folder = new();

    public BenchGame()
    {
        UseDevice(folder.Path, Repository.BuiltContent);
        OpenBuiltContent();
    }

    /// <summary>Creates a game that needs no service. The tables are loaded, and there is a hero.</summary>
    public static BenchGame Offline()
    {
        var game = new BenchGame();
        KQ_ResMGR.a_inst.Initialize();
        KQ_ResMGR.a_inst.a_bOFFLINE = true;
        Dev.SampleGame.Begin();
        return game;
    }

    /// <summary>Creates a game in which the player can sign in to a service.</summary>
    public static BenchGame Against(LocalService service)
    {
        var game = new BenchGame();
        LocalSignIn.Install(Device.Current);
        KQ_ResMGR.a_inst.Initialize();
        KQ_APICtrl.SetURL(service.Address);
        return game;
    }

    public override void Dispose()
    {
        base.Dispose();
        folder.Dispose();
    }
}
