using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;
using STEP = Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game.Tests;

public sealed class ReplyHandlingTests : IDisposable
{
    private readonly AccountClient client = new();

    private KQ_AccountCtrl Account => client.Account;

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(0, STEP.Next, null)]
    [InlineData(-100, STEP.Next, null)]
    [InlineData(-2, STEP.Completed, "text_key_error_inven_full")]
    [InlineData(-7, STEP.Completed, "(-7)")]
    [InlineData(null, STEP.Wait, "text_key_error_connect")]
    public void Result_codes_are_applied_or_shown_and_only_a_lost_reply_shows_a_connection_error(
        int? code,
        STEP next,
        string? told
    )
    {
        bool applied = false;
        Account.m_eSTEP = STEP.API_REINFORCE;
        var reply = code == null ? null : JsonNode.Parse(Reply($"Result={code}"));

        Account
            .Reply(reply, code == null)
            .OnError(-2, "text_key_error_inven_full")
            .TreatAsSuccess(-100)
            .Apply(_ => applied = true);

        client.Wait(0.3f);
        Assert.Equal((next, told == null, told != null), (Account.m_eSTEP, applied, Account.m_bAPIResultFail));
        Assert.True(told == null ? client.Texts.Count == 0 : client.Shows(Localization.Get(told)));
    }

    [Fact]
    public void A_message_box_on_a_locked_screen_can_be_answered_and_input_is_restored()
    {
        client.Plan(kq_character_select, Lost);
        client.Plan(kq_character_select, Lost);
        var request = KQ_UIBase.a_vCurrentUI!.StartWithInputLocked(
            Account.DoAPI_CHARACTER_SELECT(0, client.Completion)
        );

        client.WaitForText(Localization.Get("text_key_error_connect"));
        client.Press(Key.Enter);
        client.WaitFor(() => client.Calls.Count(call => call == nameof(kq_character_select)) == 4);
        Assert.False(Ui.Current.TakesInput);
        client.TapButton("text_key_ui_ignore");
        client.Finish(request);

        Assert.Equal((true, 0), (Ui.Current.TakesInput, client.Completions));
    }

    [Fact]
    public void The_screen_stays_locked_if_the_completion_callback_locks_it()
    {
        var screen = KQ_UIBase.a_vCurrentUI!;
        client.Finish(
            screen.StartWithInputLocked(
                Account.DoAPI_CHARACTER_SELECT(0, new Callback(screen, nameof(screen.OnDisableUICamera)))
            )
        );
        Assert.False(Ui.Current.TakesInput);
    }

    [Fact]
    public void Values_in_the_wrong_order_are_an_error()
    {
        client.ExpectError("kq_character_select takes a");
        client.Run(Account.APIUpdate(STEP.API_CHARACTER_SELECT, null, "07", "device", (byte)1, Serial));
    }
}
