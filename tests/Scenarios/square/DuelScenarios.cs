namespace Orvane.Scenarios;

public sealed class DuelScenarios : IDisposable
{
    private const string Challenge = "Aldric challenges you";
    private const string Waiting = "Waiting for your opponent";
    private const string CalledOff = "was declined or cancelled";

    private readonly Scenario scenario = new();
    private readonly Player aldric;
    private readonly Player brenna;

    public DuelScenarios()
    {
        (aldric, brenna) = (scenario.StartInTown("Aldric"), scenario.StartInTown("Brenna"));
        brenna.WaitFor(() => brenna.Town.a_vDicCHARs.Count == 2);
    }

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_option_to_decline_duels_applies_at_once_and_declines_without_a_message()
    {
        ToggleOption();
        Invite();
        aldric.WaitForText(CalledOff);
        brenna.Wait(0.5f);
        Assert.False(aldric.Shows(Waiting) || brenna.Shows(Challenge) || brenna.Shows(CalledOff));

        ToggleOption();
        Invite();
        brenna.WaitForText(Challenge);
        brenna.Back();
        aldric.WaitFor(() => !aldric.Shows(Waiting));
        Assert.False(brenna.Shows(Challenge));
    }

    [Fact]
    public void An_unanswered_challenge_expires_for_both_players_and_Back_does_not_end_it_earlier()
    {
        Invite();
        brenna.WaitForText(Challenge);
        aldric.Back();
        aldric.WaitForText(Waiting);

        aldric.WaitForText("didn't respond", frames: 1200);
        brenna.WaitForText(CalledOff);
        Assert.False(aldric.Shows(Waiting) || brenna.Shows(Challenge));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_challenge_is_cancelled_if_either_player_leaves(bool challenger)
    {
        Invite();
        brenna.WaitForText(Challenge);
        var (leaver, other) = challenger ? (aldric, brenna) : (brenna, aldric);
        scenario.Quit(leaver);
        other.WaitForText(CalledOff);
        Assert.False(other.Shows(Challenge) || other.Shows(Waiting));
    }

    private void Invite()
    {
        long target = brenna.Account.a_lSerialNO;
        aldric.Town.a_vTopMenu!.SendCS_RTDuel_Invite(target);
        aldric.WaitFor(() => aldric.Find("popup_msgbox") != null);
    }

    private void ToggleOption()
    {
        brenna.Town.OptionSettingOpen(KQ_UseOption.GameSetting, null);
        brenna.WaitAndTap("duels");
        brenna.Back();
    }
}
