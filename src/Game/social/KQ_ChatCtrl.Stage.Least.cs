namespace Orvane.Game;

// What a stage tells the chat.
public abstract partial class KQ_ChatCtrl
{
    public static void MeleeBattleNotice(int iType, string strName) { }
}

/// <summary>The last lines of the chat, on a stage's panel.</summary>
public abstract partial class KQ_ChatPreViewCtrl : KQ_SimpleComp
{
    public abstract void Receive_CHAT(KQ_ChatInfo vInfo);

    public virtual void OnMiniGame() { }

    public virtual void UpdatePlunderShortCut() { }

    public virtual void OnPlunderOutline(bool bActive) { }
}
