namespace Orvane.Game;

public partial class KQ_UIBase
{
    /// <summary>A box that goes by itself.</summary>
    public SceneObject? TellBriefly(string strText) => MessageBox(KQ_MBType.OneButton, strText, [m_strOkKEY], null, true);

    /// <summary>A question whose second button only closes it.</summary>
    public SceneObject? AskToConfirm(
        string strText, Callback? onYes, string strYesKEY = m_strOkKEY, string strNoKEY = "text_key_ui_cancel") =>
        MessageBox(KQ_MBType.TwoButton, strText, [strYesKEY, strNoKEY], [[onYes]]);
}
