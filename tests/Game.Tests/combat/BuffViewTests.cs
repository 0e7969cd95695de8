namespace Orvane.Game.Tests;

public sealed class BuffViewTests : IDisposable
{
    private readonly GameClient game = new();

    public BuffViewTests()
    {
        game.GoTo("dev_cards");
        game.Step(2);
    }

    private static KQ_BuffItemsCtrl Row => KQ_UIBase.a_vCurrentUI!.a_vBuffRoot!;

    private static KQ_BuffCMD Buffs => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetCharacterDB()!.a_vBuffCMD;

    public void Dispose() => game.Dispose();

    [Fact]
    public void Buff_icons_show_the_largest_time_unit_and_disappear_with_their_buff()
    {
        game.Picture("buffs", 0);
        Assert.Equal(["1d", "1h", "58s"], Row.Owner.FindAll<Label>().Select(label => label.Text));

        Buffs.AddBuff(3, 1, 0);
        game.WaitFor(() => !Row.ContainsBuffItem(3), frames: 70);
        game.Step(2);
        Assert.Equal(0, game.BytesOfFrames());
    }

    [Fact]
    public void The_ancient_soul_buff_replaces_its_empty_slot_while_it_lasts()
    {
        const int soul = (int)KQ_BuffID.AncientSoul;
        Buffs.AddBuff(soul, 600, 0);

        Row.SyncUI();
        Row.AddNoBuffItem(KQ_NoBuff.AncientSoul);

        Assert.Equal((true, false), (Row.ContainsBuffItem(soul), Row.ContainsNoBuffItem(KQ_NoBuff.AncientSoul)));
        Assert.True(Row.ContainsNoBuffItem(KQ_NoBuff.AncientForce));

        Buffs.AddBuff(soul, 1, 0);
        game.WaitFor(() => !Row.ContainsBuffItem(soul), frames: 70);
        game.Step(2);
        Assert.True(Row.ContainsNoBuffItem(KQ_NoBuff.AncientSoul));
    }

    [Fact]
    public void The_effects_of_a_new_buff_are_shown_one_after_another()
    {
        var screen = KQ_UIBase.a_vCurrentUI!;
        var teller = screen.AddPopup<KQ_BuffOptionMessageCtrl>(KQ_Constant.m_strBuffOptionMessageCtrl)!;

        teller.ResetCTRL(KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, 106), screen.a_vRootUI);

        game.Wait(0.2f);
        Assert.Equal((true, false), (game.Shows("Attack +20%"), game.Shows("Defence +20%")));
        game.Wait(0.4f);
        Assert.Equal((true, false), (game.Shows("Defence +20%"), teller.Exists()));
    }
}
