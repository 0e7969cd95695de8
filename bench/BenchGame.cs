using Orvane.Game;
using Orvane.Service;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>A client with a folder of its own and all content at hand.</summary>
public sealed class BenchGame : TestClient
{
    private readonly TempFolder folder = new();

    public BenchGame()
    {
        UseDevice(folder.Path, Repository.BuiltContent);
        OpenBuiltContent();
    }

    /// <summary>With tables and a hero, and without a service.</summary>
    public static BenchGame Offline()
    {
        var game = new BenchGame();
        KQ_ResMGR.a_inst.Initialize();
        KQ_ResMGR.a_inst.a_bOFFLINE = true;
        Dev.SampleGame.Begin();
        return game;
    }

    /// <summary>Ready to sign in to that service.</summary>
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
