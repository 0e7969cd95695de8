namespace Orvane.Game.Tests;

/// <summary>Tests the row of buff icons at the edge of the screen, and the announcement of a new buff.</summary>
public sealed class BuffViewTests : IDisposable
{
    // A buff of one second ends after 60 frames, or a few frames later.
    private const int FramesOfOneSecond = 70;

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

        // The buffs of this scene last for 25 hours, for a little more than an hour, and for 59 seconds, of which a
        // moment has passed.
        Assert.Equal(["1d", "1h", "58s"], IconRow.Owner.FindAll<Label>().Select(label => label.Text));
    }

    /// <summary>If the game created the other icons again in every frame, that would allocate memory.</summary>
    [Fact]
    public void When_a_buff_ends_its_icon_disappears_and_the_other_icons_are_not_created_again()
    {
        const int anyBuff = 3;
        Buffs.AddBuff(anyBuff, iDuration: 1, iCool: 0);

        game.WaitFor(() => !IconRow.ContainsBuffItem(anyBuff), frames: FramesOfOneSecond);

        Assert.Equal(0, game.BytesAllocatedInFrames());
    }

    /// <summary>
    /// There are two ancient buffs, the soul and the force. The row shows a grey icon for each of them that the hero
    /// does not have.
    /// </summary>
    [Fact]
    public void The_icon_of_the_ancient_soul_replaces_its_grey_icon_while_the_buff_lasts()
    {
        const int ancientSoul = (int)KQ_BuffID.AncientSoul;
        Buffs.AddBuff(ancientSoul, iDuration: 1, iCool: 0);
        IconRow.SyncUI();

        // A screen asks for the grey icon again, but the hero has the buff now.
        IconRow.AddNoBuffItem(KQ_NoBuff.AncientSoul);
        Assert.True(IconRow.ContainsBuffItem(ancientSoul));
        Assert.False(IconRow.ContainsNoBuffItem(KQ_NoBuff.AncientSoul));

        // The hero does not have the other ancient buff.
        Assert.True(IconRow.ContainsNoBuffItem(KQ_NoBuff.AncientForce));

        // When the buff has ended, the row is redrawn, and shows the grey icon again.
        game.WaitFor(() => !IconRow.ContainsBuffItem(ancientSoul), frames: FramesOfOneSecond);
        game.Step(2);
        Assert.True(IconRow.ContainsNoBuffItem(KQ_NoBuff.AncientSoul));
    }

    [Fact]
    public void The_effects_of_a_new_buff_are_shown_one_after_another()
    {
        // This buff adds 20 % to attack and to defence.
        const int attackAndDefence = 106;
        var buff = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, attackAndDefence);
        var screen = KQ_UIBase.a_vCurrentUI!;
        var announcement = screen.AddPopup<KQ_BuffOptionMessageCtrl>(KQ_Constant.m_strBuffOptionMessageCtrl)!;

        announcement.ResetCTRL(buff, screen.a_vRootUI);

        // The second effect appears a quarter of a second after the first.
        game.Wait(0.2f);
        Assert.Contains("Attack +20%", game.Texts);
        Assert.DoesNotContain("Defence +20%", game.Texts);

        game.Wait(0.4f);
        Assert.Contains("Defence +20%", game.Texts);

        // After its last effect, the announcement removes itself.
        Assert.False(announcement.Exists());
    }
}
