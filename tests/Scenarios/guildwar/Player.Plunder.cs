namespace Orvane.Scenarios;

// Methods for the plunder, in which guilds attack the cores of other guilds.
public partial class Player
{
    private const int CoreId = 10101;

    /// <summary>The core of the plunder battle that this player is in, or null while it is destroyed.</summary>
    public KQ_UnitBase? PlunderCore => Stage.FindUnit<KQ_UnitBase>(CoreId).OrNull();

    /// <summary>
    /// Opens the list of cores with the plunder button, which is in town and on every stage while there is a plunder.
    /// </summary>
    public Player OpenPlunderTargets()
    {
        WaitAndTap("plunder");
        WaitForText("defending");
        return WaitUntilIdle();
    }

    /// <summary>
    /// Chooses a core in the list of targets, and enters the battle as an attacker. This costs a key.
    /// </summary>
    public Player AttackCoreOf(string guildOrTeam) => EnterPlunder(() => StartPlunder(guildOrTeam, "attack"));

    /// <summary>Chooses a core in the list of targets, and enters the battle as a defender.</summary>
    public Player DefendCoreOf(string guildOrTeam) => EnterPlunder(() => StartPlunder(guildOrTeam, "defend"));

    /// <summary>Runs an action that leads into a plunder battle, and waits until the battle has begun.</summary>
    public Player EnterPlunder(Action press)
    {
        var oldScreen = InGame(() => KQ_UIBase.a_vCurrentUI);
        press();
        WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } stage && stage != oldScreen,
            FramesToAScene
        );
        return this;
    }

    private void StartPlunder(string guildOrTeam, string button)
    {
        OpenPlunderTargets();
        WaitForText(guildOrTeam);
        TapInRow(guildOrTeam, button);
    }
}
