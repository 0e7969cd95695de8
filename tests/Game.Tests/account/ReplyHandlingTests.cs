using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;
using STEP = Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game.Tests;

/// <summary>Tests what happens with the reply to a web call, and whether the screen is locked until then.</summary>
public sealed class ReplyHandlingTests : IDisposable
{
    // Result codes of the service.
    private const int NotEnoughOdin = -103;
    private const int UnknownError = -7;
    private const int FailedAttempt = -100;

    private readonly AccountClient client = new();
    private bool isReplyApplied;

    private KQ_AccountCtrl Account => client.Account;

    public void Dispose() => client.Dispose();

    /// <summary>
    /// An option of an item can be moved to another item. This can fail, which has an error code. But the player has
    /// paid for the attempt, so the game must apply this reply like a success.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(FailedAttempt)]
    public void The_reply_to_moving_an_option_is_applied_even_if_the_attempt_has_failed(int resultCode)
    {
        HandleReplyToOptionTransfer(Reply($"Result={resultCode}"));

        Assert.True(isReplyApplied);
        Assert.False(Account.m_bAPIResultFail);

        // The screen shows no error message.
        Assert.Empty(client.Texts);

        // The update goes on to its next step.
        Assert.Equal(STEP.Next, Account.m_eSTEP);
    }

    [Theory]
    [InlineData(NotEnoughOdin, "text_key_error_odin_shortage")]
    [InlineData(UnknownError, "(-7)")] // The game has no text for this error, so it shows the code.
    public void The_player_is_told_why_the_service_has_refused_to_move_an_option(int errorCode, string message)
    {
        HandleReplyToOptionTransfer(Reply($"Result={errorCode}"));

        Assert.True(client.Shows(Localization.Get(message)));
        Assert.False(isReplyApplied);
        Assert.True(Account.m_bAPIResultFail);

        // The update ends here.
        Assert.Equal(STEP.Completed, Account.m_eSTEP);
    }

    [Fact]
    public void Without_a_reply_the_player_can_retry()
    {
        HandleReplyToOptionTransfer(reply: null);

        Assert.False(isReplyApplied);
        Assert.True(Account.m_bAPIResultFail);

        // The request waits for the decision of the player.
        Assert.Equal(STEP.Wait, Account.m_eSTEP);
        Assert.True(client.Shows(Localization.Get(ConnectionError)));
    }

    /// <summary>
    /// A screen can be locked until a reply arrives. But the player must be able to answer questions.
    /// </summary>
    [Fact]
    public void A_message_can_be_answered_while_its_screen_is_locked()
    {
        // Both the reply to the request and the reply to its retry are lost.
        client.PlanReply(kq_character_select, NoReply);
        client.PlanReply(kq_character_select, NoReply);
        var request = KQ_UIBase.a_vCurrentUI!.StartWithInputLocked(
            Account.DoAPI_CHARACTER_SELECT(btSlot: 0, client.CountedCallback)
        );

        // Enter presses the button "Retry" of the first question.
        client.WaitForMessageBox(ConnectionError);
        int callCount = client.Calls.Count();
        client.Press(Key.Enter);
        client.WaitFor(() => client.Calls.Count() > callCount);

        // The key has worked although the screen is still locked.
        Assert.False(Ui.Current.TakesInput);

        // At the second question, the player gives up. That ends the request and unlocks the screen.
        client.TapButton(Ignore);
        client.WaitForEndOf(request);
        Assert.True(Ui.Current.TakesInput);
        Assert.Equal(0, client.CallbackRuns);
    }

    [Fact]
    public void The_screen_stays_locked_if_the_completion_callback_locks_it()
    {
        var screen = KQ_UIBase.a_vCurrentUI!;

        // The screen is locked during the request, and is unlocked at its end. But this callback, which runs when the
        // request is complete, wants to keep it locked.
        var lockScreen = new Callback(screen, nameof(screen.OnDisableUICamera));

        client.WaitForEndOf(screen.StartWithInputLocked(Account.DoAPI_CHARACTER_SELECT(btSlot: 0, lockScreen)));

        Assert.False(Ui.Current.TakesInput);
    }

    /// <summary>
    /// To select a hero, the game sends a token, the device, the account number (a long) and the slot (a byte).
    /// </summary>
    [Fact]
    public void Values_in_the_wrong_order_are_an_error()
    {
        client.ExpectError("kq_character_select takes a long as lAccNo, but was given Byte");
        client.ExpectError("kq_character_select takes a byte as btSlotID, but was given Int64");

        // Here, the slot comes before the account number.
        const byte Slot = 1;
        client.Run(Account.APIUpdate(STEP.API_CHARACTER_SELECT, null, "token", "device", Slot, AccountNumber));
    }

    /// <summary>Handles the reply to moving an option. Null means that there was no reply.</summary>
    private void HandleReplyToOptionTransfer(string? reply)
    {
        Account.m_eSTEP = STEP.API_OPTION_TRANS;
        Account
            .Reply(reply == null ? null : JsonNode.Parse(reply), bERROR: reply == null)
            .OnError(NotEnoughOdin, "text_key_error_odin_shortage")
            .TreatAsSuccess(FailedAttempt)
            .Apply(_ => isReplyApplied = true);
        client.Wait(0.3f);
    }
}
