using static Orvane.Game.KQ_EventType;
using static Orvane.Game.KQ_StageType;

namespace Orvane.Game.Tests;

public sealed class BonusEventTests : IDisposable
{
    private readonly AccountClient client = new();
    private readonly KQ_NetworkCtrl network = KQ_ResMGR.a_inst.a_vNetworkCtrl;

    private static KQ_EventMGR Events => KQ_EventMGR.a_inst;

    private KQ_Session Room => network.GetHost(GROUP_TYPE.GAME_ROOM)!;

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(hottime_goldboost, 2, KQ_GuildWarState.Territory, "subjugate")]
    [InlineData(hottime_itemgraderate, 7, KQ_GuildWarState.Territory, "mission subjugate battlefield")]
    [InlineData(hottime_advancestone, 7, KQ_GuildWarState.Territory, "daily territory")]
    [InlineData(hottime_advancestone, 6, KQ_GuildWarState.Plunder, "plunder")]
    [InlineData(goldboost_free, 5, KQ_GuildWarState.Territory, "mission battlefield daily plunder")]
    public void A_bonus_event_applies_to_the_modes_of_its_type_and_target(
        KQ_EventType type,
        byte target,
        KQ_GuildWarState war,
        string kinds
    )
    {
        KQ_AccountCtrl.a_eWarState = war;

        Assert.Equal(
            kinds,
            string.Join(' ', Enum.GetValues<KQ_StageType>().Where(new KQ_EventDB(1, type, target, 50, 60).IsEvent))
        );
    }

    [Fact]
    public void The_bonus_event_label_shows_the_latest_event_of_each_kind_and_hides_without_one()
    {
        var sign = new SceneObject("sign").Add<KQ_HottimeCtrl>();
        (sign.m_vHottimeLabel, sign.a_eHotTimeType) = (sign.Owner.Add<Label>(), KQ_HotTimeType.Stage);
        KQ_UIBase.a_vCurrentUI!.AddHotTimeCtrl(sign);

        Announce(1, hottime_itemgraderate, 100);
        Announce(2, hottime_goldboost, 100);
        Announce(3, hottime_goldboost, 50);
        Announce(4, hottime_advancestone, 50);
        client.Step();
        Assert.Equal("Gold X1.5\nChance of best grade X2", sign.m_vHottimeLabel.Text);

        KQ_ResMGR.a_inst.a_iCurrentStageID = 10100;
        Assert.Matches(@"\n\[\w{8}\]\w+\[-\] chance X2$", Events.GetEventContents(mission, false));

        network.OnCS_ENABLEEVENT_ACK(
            Room,
            new()
            {
                iID = [5, 6],
                btType = [(byte)hottime_expboost],
                btTarget = [1],
                iValue = [10],
                dDuration = [60],
            }
        );
        Assert.Equal("EXP X1.1", Events.GetEventContents(mission, true));

        network.OnCS_EVENT_ACK(Room, new() { iID = 5, bEnable = false });
        client.Step();
        Assert.False(sign.Owner.Active);
    }

    [Fact]
    public void A_bonus_event_lasts_whole_seconds_from_its_last_announcement_even_while_paused()
    {
        Time.Scale = 0;
        Announce(1, hottime_goldboost, 50, seconds: 2.9);
        client.Wait(1.5f);
        Announce(1, hottime_goldboost, 50, seconds: 2.9);

        client.Wait(1.9f);
        Assert.Single(Events.a_dicEvent);
        client.Wait(0.2f);
        Assert.Empty(Events.a_dicEvent);
    }

    [Fact]
    public void Adventure_points_recharge_one_per_period_up_to_the_maximum()
    {
        var account = client.Account;
        account.OnAPI_RESOURCE_UPDATE(AccountClient.Table("Type=301, Count=58, MaxTime=2030-01-01 11:58:00"));
        Announce(1, hottime_goldboost, 50);

        long After(int minutes)
        {
            account.SetServerDateNow(account.GetServerDateNow().AddMinutes(minutes));
            client.Step(3);
            return account.a_lAdventurePoint;
        }

        Assert.Equal([58, 59, 59, 60, 60], [After(0), After(1), After(2), After(1), After(9)]);
    }

    private void Announce(int id, KQ_EventType type, int percent, double seconds = 60) =>
        network.OnCS_EVENT_ACK(
            Room,
            new()
            {
                iID = id,
                btType = (byte)type,
                btTarget = 1,
                iValue = percent,
                bEnable = true,
                dDuration = seconds,
            }
        );
}
