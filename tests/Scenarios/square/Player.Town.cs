namespace Orvane.Scenarios;

public partial class Player
{
    public KQ_SquareUI Town => Ask(() => (KQ_SquareUI)KQ_UIBase.a_vCurrentUI!);

    /// <summary>Enters and connects a town that has only what the sessions talk to. Duels are fought in "stage_fields".</summary>
    public Player EnterBareTown()
    {
        AddLayouts(("scenes/stage_fields", """<scene base="plain"><KQ_UIBase /></scene>"""), ("scenes/ui_castle_town01", """
            <scene base="menu">
              <KQ_SquareUI m_vRTDuelInviteEvent="#duel/accept #duel/refuse"
                           m_vSquareUIGroup="#gate none none none none none none none none none #duel #duel/message" />
              <object id="gate">
                <KQ_SceneLoader id="loader" />
                <KQ_StageCtrl a_vLoader="#loader" a_iStageID="10100" />
              </object>
              <change of="#root"><use id="duel" template="Prefabs/UI/Common/ui_duel_request" active="false" depth="50" /></change>
            </scene>
            """));
        GoTo("ui_castle_town01");
        Town.a_vTopMenu!.m_vUserAction = [null, null, Town.m_vSquareUIGroup![0]];
        Town.InitGameSession();
        WaitFor(() => Town.a_bLobbyfirstStarted);
        return this;
    }
}
