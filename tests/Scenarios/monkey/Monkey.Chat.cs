using Orvane.Service;

namespace Orvane.Scenarios;

// Other players send invitations, above all while the player is writing a chat line.
public sealed partial class Monkey
{
    /// <summary>
    /// The stages that invitations lead to: the raid's waiting room, the Trial of Valour and a battlefield.
    /// </summary>
    private static readonly int[] Invited = [1, StageIds.Trial, StageIds.Battlefield];

    /// <summary>The chat's text field if it has the keyboard focus, or null.</summary>
    private static TextField? ChatLine =>
        Screen?.a_vChattingCTRL.OrNull()?.m_vChatInput.OrNull() is { HasFocus: true } line ? line : null;

    /// <summary>
    /// Begins a chat line, lets another player send something, and ends the line. Fails if the line loses a letter to a
    /// popup, or if the Enter that sends the line also answers the popup.
    /// </summary>
    private void WriteWhileCalled()
    {
        if (ChatLine == null && Controls().FindLast(control => control.Owner.Name == "chat") is { } chat)
        {
            Tap(chat);
            AwaitControls();
        }

        if (ChatLine is not { } line)
            return;
        Note("writes a line");
        Player.InputQueue.Type("Is it ");
        Wait(Frame);
        string firstHalf = line.Text;

        // An open window may have the keyboard focus, and a long line soon reaches the maximum length.
        if (!firstHalf.EndsWith("Is it ", StringComparison.Ordinal) || firstHalf.Length > 70)
            return;
        BeCalled();
        Wait(run.OneOf(Frame, Frame, 1));
        Player.InputQueue.Type("you?");
        Wait(Frame);

        // A scene change discards the line.
        if (Screen?.a_vChattingCTRL.OrNull() == null || KQ_ResMGR.a_inst.a_bIsSwitching)
            return;
        string text = line.Exists() ? line.Text : "";
        if (text != $"{firstHalf}you?")
            Player.Fail($"The line \"{firstHalf}you?\" has become \"{text}\"");

        var questionsBefore = EnterButtonsOfPopups();
        bool couldPlay = KQ_UIBase.a_bCanPlay;
        Press(Key.Enter);

        // A scene change or the end of a fight also closes popups.
        if (KQ_ResMGR.a_inst.a_bIsSwitching || KQ_UIBase.a_bCanPlay != couldPlay)
            return;
        var answered = questionsBefore
            .Except(EnterButtonsOfPopups())
            .Select(button => button.Exists() ? $"{button.Parent!.Name}/{button.Name}" : "a box")
            .ToList();
        if (answered.Count > 0)
            Player.Fail($"The Enter that ends a line has answered a question: {string.Join(", ", answered)}");
    }

    // Notices and the buff offer of the free fight are left out, because their timers may close them in the same frame.
    private static List<SceneObject> EnterButtonsOfPopups() =>
        [
            .. Scenes
                .FindAll<Button>()
                .Where(button => button is { Shortcut: Key.Enter, Usable: true })
                .Select(button => button.Owner)
                .Where(button => button.Name != "countdown" && button.Parent?.Name != "betting"),
        ];

    /// <summary>
    /// Lets the player get mail, or something from another player: a whisper, an invitation or a challenge.
    /// </summary>
    private void BeCalled()
    {
        string call = run.OneOf("whisper", "invitation", "challenge", "mail");
        var companion = run.CompanionOf(this);
        Note($"{call} by {companion?.Nickname ?? "a stranger"}");
        if (call == "mail")
        {
            var gift = new Mail("text_key_mail_gift", KQ_ResourceType.gold, 10);
            run.Scenario.InService(service => new Ledger(service, Serial, "monkey").SendMailAndNotify(gift));
        }
        else if (companion != null)
        {
            companion.Call(call, Serial);
        }
        else
        {
            HearStranger(call);
        }
        run.Scenario.Lockstep.Settle();
        Player.Client.MakeCurrent();
    }

    /// <summary>Sends another player a whisper, an invitation or a challenge.</summary>
    private void Call(string call, long account)
    {
        Player.Client.MakeCurrent();
        var network = KQ_ResMGR.a_inst.a_vNetworkCtrl;
        if (call == "whisper")
            network.GetHost(GROUP_TYPE.CHAT_CHANNEL)?.SendCS_WHISPER_REQ(account, "Psst");
        else if (call == "invitation")
            network.GetHost(GROUP_TYPE.GAME_ROOM)?.SendCS_FRIENDINVITE_REQ(account);
        else if (IsHome)
            (Screen as KQ_SquareUI)?.a_vTopMenu.OrNull()?.SendCS_RTDuel_Invite(account);
    }

    /// <summary>
    /// Simulates a whisper, an invitation or a challenge from a player who leaves before it can be answered.
    /// </summary>
    private void HearStranger(string call)
    {
        var network = KQ_ResMGR.a_inst.a_vNetworkCtrl;
        var room = network.GetHost(GROUP_TYPE.GAME_ROOM);
        var accountsInTown = (Screen as KQ_SquareUI)?.a_vDicCHARs.Keys ?? Enumerable.Empty<long>();
        long stranger = accountsInTown.Where(account => account != Serial).Order().FirstOrDefault();
        if (call == "whisper")
        {
            network.OnCS_WHISPER_ACK(
                room,
                new()
                {
                    lSender = stranger,
                    strSenderName = "Bo",
                    strText = "Psst",
                }
            );
        }
        else if (call == "invitation")
        {
            network.OnCS_INVITE_FRIEND_ACK(
                room,
                new()
                {
                    strName = "Bo",
                    nGroupID = 1,
                    nMapID = run.OneOf(Invited),
                    lFriendID = stranger,
                }
            );
        }
        else
        {
            network.OnCS_RTDUEL_INVITE_ACK(room, new() { lInvitorID = stranger });
        }
    }
}
