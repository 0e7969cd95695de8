using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;
using STEP = Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game.Tests;

/// <summary>Tests what happens with the reply to a web call, and whether the screen is locked until then.</summary>
public sealed class ReplyHandlingTests : IDisposable
{
    private readonly AccountClient client = new();
    private bool isReplyApplied;

    private KQ_AccountCtrl Account => client.Account;

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(0)]
    [InlineData(-100)] // The handler treats this error code as a success.
    public void A_successful_reply_is_applied_without_a_message(int resultCode)
    {
        // This is the reply to an upgrade of an item.
        Handle(Reply($"Result={resultCode}"));

        Assert.True(isReplyApplied);
        Assert.False(Account.m_bAPIResultFail);

        // The request continues with its next call, and the player sees no message.
        Assert.Equal(STEP.Next, Account.m_eSTEP);
        Assert.Empty(client.Texts);
    }

    [Theory]
    [InlineData(-2, "text_key_error_inven_full")]
    [InlineData(-7, "(-7)")] // The handler has no text for this error code, so the message shows the code.
    public void An_error_code_is_explained_to_the_player(int errorCode, string message)
    {
        // This is the reply to an upgrade of an item.
        Handle(Reply($"Result={errorCode}"));

        Assert.False(isReplyApplied);
        Assert.True(Account.m_bAPIResultFail);

        // The request ends here.
        Assert.Equal(STEP.Completed, Account.m_eSTEP);
        Assert.True(client.Shows(Localization.Get(message)));
    }

    [Fact]
    public void Without_a_reply_the_player_can_retry()
    {
        // The game has asked for an upgrade of an item, but gets no reply.
        Handle(reply: null);

        Assert.False(isReplyApplied);
        Assert.True(Account.m_bAPIResultFail);

        // The request waits for the decision of the player.
        Assert.Equal(STEP.Wait, Account.m_eSTEP);
        Assert.True(client.Shows(Localization.Get(ConnectionError)));
    }

    [Fact]
    public void A_message_can_be_answered_while_its_screen_is_locked()
    {
        client.Plan(kq_character_select, Lost);
        client.Plan(kq_character_select, Lost);
        var request = KQ_UIBase.a_vCurrentUI!.StartWithInputLocked(
            Account.DoAPI_CHARACTER_SELECT(btSlot: 0, client.Completion)
        );

        // Enter retries. The reply is lost again, so the screen stays locked.
        client.WaitForBox(ConnectionError);
        client.Press(Key.Enter);

        // The game also repeats each lost call once by itself, so there are four calls.
        client.WaitFor(() => client.Calls.Count(call => call == nameof(kq_character_select)) == 4);
        Assert.False(Ui.Current.TakesInput);

        // The player gives up, which ends the request and unlocks the screen.
        client.TapButton(Ignore);
        client.Finish(request);
        Assert.True(Ui.Current.TakesInput);
        Assert.Equal(0, client.Completions);
    }

    [Fact]
    public void The_screen_stays_locked_if_the_completion_callback_locks_it()
    {
        var screen = KQ_UIBase.a_vCurrentUI!;

        // The screen is locked during the request, and is unlocked at its end. But this callback, which runs when the
        // request is complete, wants to keep it locked.
        var lockScreen = new Callback(screen, nameof(screen.OnDisableUICamera));

        client.Finish(screen.StartWithInputLocked(Account.DoAPI_CHARACTER_SELECT(btSlot: 0, lockScreen)));

        Assert.False(Ui.Current.TakesInput);
    }

    [Fact]
    public void Values_in_the_wrong_order_are_an_error()
    {
        client.ExpectError("kq_character_select takes a");

        // These are the token, the device, the slot and the account. But the call takes the account before the slot.
        const byte Slot = 1;
        client.Run(Account.APIUpdate(STEP.API_CHARACTER_SELECT, null, "07", "device", Slot, Serial));
    }

    /// <summary>Handles the reply to an upgrade of an item. Null means that there was no reply.</summary>
    private void Handle(string? reply)
    {
        Account.m_eSTEP = STEP.API_REINFORCE;
        Account
            .Reply(reply == null ? null : JsonNode.Parse(reply), bERROR: reply == null)
            .OnError(-2, "text_key_error_inven_full")
            .TreatAsSuccess(-100)
            .Apply(_ => isReplyApplied = true);
        client.Wait(0.3f);
    }
}
