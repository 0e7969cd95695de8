namespace Orvane.Game;

/// <summary>All tutorials, in the order in which they are offered. <c>Count</c> means no tutorial.</summary>
public enum KQ_TutorialTYPE
{
    Adventure = 0,
    Reinforce = 1,
    Skill = 2,
    Suppression = 3,
    LordOfElemental = 4,
    Raid = 5,
    Arena = 6,
    Battlefield = 7,
    Guild = 8,
    Count = 9,
}
