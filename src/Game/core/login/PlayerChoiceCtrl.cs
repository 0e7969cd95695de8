namespace Orvane.Game;

/// <summary>Asks which of this machine's players is signing in.</summary>
public class PlayerChoiceCtrl : KQ_SimpleComp
{
    /// <summary>Takes one row a player.</summary>
    [Needed] public Grid m_vGrid = null!;

    /// <summary>The hidden row that is copied for each player: a button with a label.</summary>
    [Needed] public SceneObject m_vRow = null!;

    private Action<long>? m_onChosen;

    public void Offer(IEnumerable<JsonNode> vPlayers, Action<long> onChosen)
    {
        m_onChosen = onChosen;
        foreach (var vPlayer in vPlayers)
        {
            var vRow = m_vRow.Clone(m_vGrid.Owner);
            vRow.SetActive(true);
            vRow.Find<Label>().OrLogged(this)?.Text = KQ_JSONCtrl.Get(vPlayer, "Name", "");
            vRow.Get<Button>().OrLogged(this)?.Clicked.Add(new Callback(this, nameof(Choose), KQ_JSONCtrl.GetLONG(vPlayer, "Player")));
        }

        m_vGrid.RepositionNow();
    }

    public void ChooseNewPlayer() => Choose(SignInCalls.NewPlayer);

    public void Choose(long lPlayer)
    {
        var onChosen = m_onChosen;
        m_onChosen = null;
        KQ_UIBase.a_vCurrentUI.OrNone()?.DestroyUI(Owner);
        onChosen?.Invoke(lPlayer);
    }
}
