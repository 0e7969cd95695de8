namespace Orvane.Game;

// What the stone selector asks of the mail.
public partial class KQ_MailMGR
{
    public int a_iSelectID { get; set; }
}

public partial class KQ_AccountCtrl
{
    public IEnumerator DoAPI_MAIL_GETREWARD(KQ_LetterBoxCtrl? vLetterBox, Callback? onFinish)
    {
        m_bAPIResultFail = true;
        KQ_UIBase.a_vCurrentUI.OrNone()?.IsYetReady();
        yield break;
    }
}
