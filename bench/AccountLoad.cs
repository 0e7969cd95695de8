using System.Diagnostics;
using Orvane.Game;
using Orvane.Service;
using Orvane.Testing;
using Orvane.Wire;

namespace Orvane.Bench;

/// <summary>
/// The time from the end of the sign-in until the account is loaded, for a player with three heroes. The game runs with
/// 60 frames a second.
/// </summary>
public sealed class AccountLoad : Topic
{
    /// <summary>Creates a player, signs in again, and measures the parts of loading the account.</summary>
    public override void Run()
    {
        using var folder = new TempFolder();
        using var service = new LocalService(folder.Path, Repository.BuiltContent);
        using var game = BenchGame.Against(service);
        var account = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;
        CreatePlayer(game, account);

        KQ_AccountMGR.a_inst.GoToLogin();
        game.WaitFor(() => game.CanTap("enter"));
        var login = Scenes.Find<KQ_LoginUI>()!;
        login.OnEnterServer();
        var total = Stopwatch.StartNew();
        StartUp.MeasureWait(game, "version check and tables", () => account.m_bAPIProcess);
        StartUp.MeasureWait(game, "the ten calls of the account load", account.IsSyncAPI);
        Report("from the tap on Enter to the loaded account", $"{total.Elapsed.TotalMilliseconds, 9:F1} ms");

        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        http.DefaultRequestHeaders.Add(CallTable.DeviceHeader, Device.Current.Id);
        string largestCall = CallTable.Address(
            service.Address,
            KQ_API.kq_load_data,
            account.a_strGameDB,
            account.a_lSerialNO
        );
        Measure(
            "for comparison: only the largest call, without frames",
            () => http.GetByteArrayAsync(largestCall).GetAwaiter().GetResult(),
            callsPerRound: 5
        );
    }

    /// <summary>Signs in as a new player, and creates a hero in each slot.</summary>
    internal static void CreatePlayer(TestClient game, KQ_AccountCtrl account)
    {
        KQ_AccountMGR.a_inst.GoToLogin();
        game.AnswerMessageBox("text_key_ui_login_init", "text_key_ui_continue").WaitAndTap("enter");
        game.WaitForMessageBox("text_key_ui_newid_msg").Type("Aldric");
        game.Press(Key.Enter);
        game.WaitFor(() => Scenes.Current == KQ_ResMGR.CharacterScene && !KQ_ResMGR.a_inst.a_bIsSwitching);

        for (byte slot = 0; account.ResetSlotIndex(slot); slot++)
            game.Run(account.DoAPI_CREATE_CHAR(slot, KQ_InfluenceType.Deva, KQ_ElementType.Fire, onFinish: null));
    }
}
