namespace Orvane.Game.Tests;

/// <summary>Tests the row of buff icons at the edge of the screen, and the announcement of a new buff.</summary>
public sealed class BuffViewTests : IDisposable
{
    private readonly GameClient game = new();

    public BuffViewTests()
    {
        game.GoTo("dev_cards");
        game.Step(2);
    }

    private static KQ_BuffItemsCtrl IconRow => KQ_UIBase.a_vCurrentUI!.a_vBuffRoot!;

    private static KQ_BuffCMD Buffs => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetCharacterDB()!.a_vBuffCMD;

    public void Dispose() => game.Dispose();

    [Fact]
    public void Buff_icons_show_the_largest_time_unit()
    {
        game.Picture("buffs", afterSeconds: 0);

        // The scene has buffs of these durations.
        Assert.Equal(["1d", "1h", "58s"], IconRow.Owner.FindAll<Label>().Select(label => label.Text));
    }

    [Fact]
    public void A_buff_icon_disappears_with_its_buff()
    {
        const int anyBuff = 3;
        Buffs.AddBuff(anyBuff, iDuration: 1, iCool: 0);

        // The buff lasts for one second, which is 60 frames.
        game.WaitFor(() => !IconRow.ContainsBuffItem(anyBuff), frames: 70);

        game.Step(2);

        // The other icons go on without allocating memory.
        Assert.Equal(0, game.BytesOfFrames());
    }

    /// <summary>
    /// Two special buffs, the ancient soul and the ancient force, have an empty slot ("no buff") while the hero lacks
    /// them.
    /// </summary>
    [Fact]
    public void The_ancient_soul_buff_replaces_its_empty_slot_while_it_lasts()
    {
        const int ancientSoul = (int)KQ_BuffID.AncientSoul;
        Buffs.AddBuff(ancientSoul, iDuration: 600, iCool: 0);

        // This asks for the empty slot again, which must not come back.
        IconRow.SyncUI();
        IconRow.AddNoBuffItem(KQ_NoBuff.AncientSoul);
        Assert.True(IconRow.ContainsBuffItem(ancientSoul));
        Assert.False(IconRow.ContainsNoBuffItem(KQ_NoBuff.AncientSoul));

        // The hero still lacks the ancient force.
        Assert.True(IconRow.ContainsNoBuffItem(KQ_NoBuff.AncientForce));

        // When the buff has ended, the empty slot returns.
        Buffs.AddBuff(ancientSoul, iDuration: 1, iCool: 0);
        game.WaitFor(() => !IconRow.ContainsBuffItem(ancientSoul), frames: 70);
        game.Step(2);
        Assert.True(IconRow.ContainsNoBuffItem(KQ_NoBuff.AncientSoul));
    }

    [Fact]
    public void The_effects_of_a_new_buff_are_shown_one_after_another()
    {
        const int attackAndDefence = 106;
        var screen = KQ_UIBase.a_vCurrentUI!;
        var announcement = screen.AddPopup<KQ_BuffOptionMessageCtrl>(KQ_Constant.m_strBuffOptionMessageCtrl)!;

        announcement.ResetCTRL(
            KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, attackAndDefence),
            screen.a_vRootUI
        );

        // This buff has two effects. The second one appears a little later.
        game.Wait(0.2f);
        Assert.Contains("Attack +20%", game.Texts);
        Assert.DoesNotContain("Defence +20%", game.Texts);

        game.Wait(0.4f);
        Assert.Contains("Defence +20%", game.Texts);

        // There are no more effects to add.
        Assert.False(announcement.Exists());
    }
}
