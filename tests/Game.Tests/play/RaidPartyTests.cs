using System.Text;

namespace Orvane.Game.Tests;

public sealed class RaidPartyTests
{
    [Theory]
    [InlineData(12_345, 1_000_000, "12K", "(1%)", 0.01f)]
    [InlineData(999, 1_000, "999", "(99%)", 0.99f)]
    [InlineData(50, 99, "50", "(0%)", 0)]
    public void The_damage_panel_shows_damage_and_percentage_of_three_party_members(
        long damage,
        int bosses,
        string shown,
        string percent,
        float share
    )
    {
        using var game = Raid(bots: 3);
        var panel = game.Panel;
        panel.a_iRaidBossHP = bosses;

        panel.a_vPartyMemberNo.Skip(2).Append(-5).ToList().ForEach(id => panel.UpdateDamageUI(damage, id));

        Assert.Equal((shown, percent), (panel.m_vDamageCalcLabel![2]!.Text, panel.m_vDamageCalcPercentLabel![2]!.Text));
        Assert.Equal([0, 0, share], panel.a_fRaidContribution);
        Assert.All(panel.m_vBotInfo![..3], slot => Assert.True(slot!.Active));
    }

    [Fact]
    public void The_damage_panel_distinguishes_two_heroes_of_the_same_player_by_portrait()
    {
        using var game = Raid(bots: 1, name: "Sam", KQ_ClassType.blade);
        var panel = game.Panel;
        Assert.Equal(["Sam", "Sam"], panel.m_vDamageBarCharName![..2].Select(label => label!.Text));
        Assert.Equal(panel.m_vBotIcon![0]!.SpriteName, panel.m_vDamageFaces![1]!.SpriteName);
        Assert.NotEqual(panel.m_vDamageFaces[0]!.SpriteName, panel.m_vDamageFaces[1]!.SpriteName);
    }

    [Theory]
    [InlineData(99, 0, 0, false)]
    [InlineData(300, -10, 1, false)]
    [InlineData(300, -1, 1, false)]
    [InlineData(300, 0, 1, true)]
    public void A_dead_helper_revives_after_one_payment_confirmed_by_the_service(
        long odin,
        int result,
        int calls,
        bool rises
    )
    {
        using var game = Raid(bots: 2);
        var (account, bot, asked) = (SampleGame.Account, game.Stage.GetBotChar(1)!, 0);
        account.OnAPI_RESOURCE_UPDATE(AccountClient.Table($"Type={(int)KQ_ResourceType.odin}, Count={odin}"));
        KQ_ResMGR.a_inst.a_bOFFLINE = false;
        account.a_bDBSync = true;
        KQ_APICtrl.SetURL("http://localhost/");
        Web.Transport = (request, _) =>
        {
            bool isRevival = request.Address.Contains(nameof(KQ_API.kq_bot_rivival));
            asked += isRevival ? 1 : 0;
            return Task.FromResult(
                Encoding.UTF8.GetBytes(
                    isRevival
                        ? AccountClient.Reply(
                            $"Result={result}",
                            $"Type={(int)KQ_ResourceType.odin}, Count={odin - 100}"
                        )
                        : AccountClient.Reply("Result=0", "")
                )
            );
        };

        bot.SetHP(0);
        game.WaitFor(() => bot.IsDead() && game.CanTap("revive"));
        Assert.Equal([false, true, false], game.Panel.m_vBotRivivalButton![..3].Select(button => button!.Active));
        game.Picture("fallen");
        game.Tap("revive");
        game.Panel.OnClickBotResurrection(game.Panel.m_vBotInfo![calls == 0 ? 1 : 0]!.Get<KQ_IndexCtrl>());
        if (odin < 100 || result == -10)
            game.WaitForText("Not enough Odin.");
        else
            game.WaitFor(() => !bot.IsDie() || game.CanTap("OK"));
        game.Step(30);

        Assert.Equal(
            (calls, rises, rises ? odin - 100 : odin),
            (asked, !bot.IsDie(), account.GetResources(KQ_ResourceType.odin))
        );
    }

    private static StageClient Raid(int bots, string name = "Kestrel", KQ_ClassType kind = KQ_ClassType.saber) =>
        new("btType=5", () =>
        {
            SampleGame.Account.a_strNickName = "Sam";
            for (int i = 0; i < bots; i++)
            {
                KQ_ResMGR.a_inst.AddBOT(
                    null,
                    null,
                    null,
                    null,
                    0,
                    0,
                    kind,
                    name,
                    new(i + 1, 0, 0),
                    default,
                    KQ_RelationType.alliance,
                    0,
                    "",
                    -1
                );
            }
        });
}
