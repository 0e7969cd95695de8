namespace Orvane.Game;

// What every screen asks of the popups of chat and mail. A class stays abstract until its popup and template are built.

/// <summary>The chat window, which registers itself with the screen when it is created.</summary>
public abstract partial class KQ_ChatCtrl : KQ_SimpleComp
{
    /// <summary>Announces a feat in the chat, where the table of announcements has a row for it.</summary>
    public static void CheckShowoff(SHOW_TYPE eType, SHOW_KIND eKind, SHOW_ACTION_TYPE eAction, int iValue, object? vTarget) { }

    /// <summary>Closes a small box of its own; false when none was shown.</summary>
    public abstract bool ChildPopupClose();

    public virtual void ResetChannelLabel(int iChannel) { }

    /// <summary>Drops the lines of the channel that was left.</summary>
    public virtual void ChangeChannelDeleteItem() { }

    public virtual void ChangeChannelNotice(int iChannel) { }
}

/// <summary>The hint at the mail button that level-up rewards are waiting.</summary>
public abstract partial class KQ_MailPreviewMsgCtrl : KQ_SimpleComp
{
    public abstract void ResetCTRL(int iLevelupMail, int iSeconds);
}

/// <summary>The mailbox.</summary>
public abstract partial class KQ_LetterBoxCtrl : KQ_SimpleComp
{
    public abstract void DoRecevieGoldInfoPopupClose();

    /// <summary>Tells what a collection has brought, and shows the list anew.</summary>
    public virtual void OnGetMailRewardComplete() { }
}

/// <summary>One row of the mailbox.</summary>
public abstract partial class KQ_LetterBoxListItemCtrl : KQ_SimpleComp
{
    public abstract KQ_Mail? a_vMail { get; }
}

/// <summary>Sends gold to another player.</summary>
public abstract partial class KQ_SendItemtoPlayerCtrl : KQ_SimpleComp
{
    public abstract void ResetCTRL(Callback? vOnClose);
}

/// <summary>Accepts the gold that another player has sent.</summary>
public abstract partial class KQ_RecevieItemToPlayerConfirmCtrl : KQ_SimpleComp
{
    public abstract void ResetCTRL(Callback? vOnExit, KQ_Mail? vMail, KQ_LetterBoxListItemCtrl? vRow, KQ_LetterBoxCtrl vLetterBox);
}
