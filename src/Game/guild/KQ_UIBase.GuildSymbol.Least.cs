namespace Orvane.Game;

public partial class KQ_UIBase
{
    /// <summary>Every guild is shown with the same sign until the symbol tables are drawn from.</summary>
    public virtual void ResetGuildSymbol(int iSymbol, Sprite? vMark, Sprite? vFrame) => vMark.OrNone()?.SpriteName = "menu_guild";
}
