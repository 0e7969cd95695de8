namespace Orvane.Game;

/// <summary>What the player learns in the first stage.</summary>
public enum KQ_TutorialStageType
{
    Tutorial_move,
    Tutorial_attack,
    Tutorial_useskill,
    count,
}

/// <summary>A page of an explanation. Its object is hidden until the page is shown.</summary>
public class KQ_TutorialStageSTEPs
{
    public KQ_TutorialStageSTEPs(string? strTitleKEY, string? strExplanationKEY, int iNpc, SceneObject? vExplanationOBJ)
    {
        a_strTitle = Localization.Get(strTitleKEY);
        a_strExplanation = Localization.Get(strExplanationKEY);
        a_iNpc = iNpc;
        a_vExplanationOBJ = vExplanationOBJ;
        vExplanationOBJ.OrNull()?.SetActive(false);
    }

    public string a_strTitle { get; }

    public string a_strExplanation { get; }

    public int a_iNpc { get; }

    public SceneObject? a_vExplanationOBJ { get; }
}
