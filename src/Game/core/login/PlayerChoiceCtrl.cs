namespace Orvane.Game;

/// <summary>Asks which of this machine's players is signing in.</summary>
public class PlayerChoiceCtrl : KQ_SimpleComp
{
    [Needed]
    public ListView m_vList = null!;

    [Needed]
    public KeyBinding m_vEnter = null!;

    private Action<long>? m_onChosen;

    /// <param name="vPlayers">The one who came last is the first, and Enter takes that one.</param>
    public void Offer(IReadOnlyList<JsonNode> vPlayers, Action<long> onChosen)
    {
        m_onChosen = onChosen;
        m_vEnter.Pressed.Add(Choosing(vPlayers[0]));
        m_vList.Show(vPlayers, (Button vRow, JsonNode vPlayer) =>
        {
            vRow.Owner.Find<Label>().OrLogged(this)?.Text = KQ_JSONCtrl.Get(vPlayer, "Name", "");
            vRow.Chosen = vPlayer == vPlayers[0];
            vRow.Clicked.Clear();
            vRow.Clicked.Add(Choosing(vPlayer));
        });

        Callback Choosing(JsonNode vPlayer) => new(this, nameof(Choose), KQ_JSONCtrl.GetLONG(vPlayer, "Player"));
    }

    public void ChooseNewPlayer() => Choose(SignInCalls.NewPlayer);

    public void Choose(long lPlayer)
    {
        var onChosen = m_onChosen;
        m_onChosen = null;
        CurrentScreen?.DestroyUI(Owner);
        onChosen?.Invoke(lPlayer);
    }
}
