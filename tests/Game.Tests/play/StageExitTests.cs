using System.Text;
using static Orvane.Game.KQ_StageType;

namespace Orvane.Game.Tests;

public sealed class StageExitTests
{
    [Theory]
    [InlineData(mission, "asks, kq_stage_result, ui_scene_stage")]
    [InlineData(subjugate, "kq_save_stageresource_result, ui_scene_stage")]
    [InlineData(battlefield, "waits, kq_save_stageresource_result, ui_scene_stage")]
    [InlineData(daily, "kq_pve_stage_result, ui_scene_stage")]
    [InlineData(kaya, "kq_pve_stage_result, ui_scene_stage")]
    [InlineData(raid, "kq_pve_stage_result, ui_scene_stage")]
    [InlineData(arena, "ui_castle_town01")]
    [InlineData(territory, "kq_guild_territory_result, ui_scene_guild")]
    [InlineData(plunder, "waits, ui_castle_town01")]
    [InlineData(duel, "ui_scene_stage")]
    [InlineData(realtimeduel, "ui_castle_town01")]
    [InlineData(melee, "ui_castle_town01")]
    [InlineData(realtimeraid, "kq_save_stageresource_result, ui_scene_stage")]
    [InlineData(freefight, "kq_stage_result, ui_scene_stage")]
    public void Leaving_from_the_pause_menu_saves_earnings_with_the_call_of_the_mode(KQ_StageType type, string way)
    {
        bool isShared = type is subjugate or battlefield or plunder or >= realtimeduel;
        using var game = new StageClient($"btType={(int)type} btUseNET={(isShared ? 1 : 0)}");
        var seen = new List<string>();
        game.Stage.ResetResultWindow(bNetworkFail: false, bSuccess: true, bPause: true, bDieUI: false);
        KQ_ResMGR.a_inst.a_bOFFLINE = false;
        SampleGame.Account.a_bDBSync = true;
        KQ_APICtrl.SetURL("http://localhost/");
        Web.Transport = (request, _) =>
        {
            string call = request.Address.Split('/')[^1].Split('.')[0];
            if (call.EndsWith("_result"))
                seen.Add(call);
            return Task.FromResult(Encoding.UTF8.GetBytes(AccountClient.Reply("Result=0", "")));
        };

        game.Stage.a_vResultUI!.OnExit();
        game.Step();
        if (game.Find("popup_channel_waiting") != null)
            seen.Add("waits");
        if (game.Find("popup_msgbox") != null)
        {
            seen.Add("asks");
            game.Tap(Localization.Get("text_key_ui_quit"));
        }

        game.WaitFor(() => Scenes.Current != "stage_fields", seconds: 0.25f);
        Assert.Equal(way, string.Join(", ", seen.Append(Scenes.Current)));
    }
}
