using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class StorageScenarios : SharedStage
{
    [Theory]
    [InlineData("feed/button")]
    [InlineData("store/button")]
    public void Tributes_that_were_given_unheard_are_not_offered_again(string button)
    {
        var player = Scenario.StartHero(KQ_Constant.m_strSceneAncientForce, 30, prepare: (_, ledger) => ledger.Pay(ancient_bless, 10));
        player.WaitAndTap("Resource_register");
        player.Pass(0.4f);
        string row = "tribute0/more";
        if (button.StartsWith("store"))
        {
            player.WaitAndTap("openStorage");
            row = "popup_ancient_material_storage/" + row;
        }

        player.Pass(0.4f);
        player.Tap(row);
        Scenario.Switches.Fail(KQ_API.kq_save_resource_ancient, Fault.Lost, 2);
        player.Tap(button);
        player.TapButton("text_key_ui_ok");
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        player.WaitAndTap(button);
        player.TapButton("text_key_ui_ok");
        player.Answer("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);
        player.Pass(1);

        Assert.Equal(9, player.Account.GetResources(ancient_bless));
        Assert.Equal(0, player.Widget(row).FindAbove<KQ_AncientMaterialStorageItemCtrl>()!.a_lAmount);
    }
}
