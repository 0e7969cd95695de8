/*
 * Gives the screen base class virtual hooks for session events and incoming records, so that a
 * screen overrides just those it reacts to. The void hooks have empty bodies, so without an
 * override a record is dropped silently.
 */
namespace Orvane.Game;

// PENDING(shell): delete this file when the screen's session hooks are in.
public partial class KQ_UIBase
{
    public virtual bool OnSessionLogin(KQ_Session vSession) => true;
    /// <summary>
    /// Returns true whatever iError is, as for a login without an error, so only an override can
    /// make the result depend on the code.
    /// </summary>
    public virtual bool OnSessionLoginError(int iError) => true;
    public virtual void OnSessionClose(KQ_Session vSession, SOCK_ERROR eError) { }
    public virtual void OnCS_MAINTAIN_ACK(KQ_Session vSession, CS_MAINTAIN_ACK vRecord) { }
    public virtual void OnSESSION_MSG(CS_BROADCASTING vRecord, CC_PROTOCOL eKind) { }
    public virtual void OnOBJACTION_MSG(CS_OBJACTION vRecord, CC_PROTOCOL eKind, KQ_NetOBJType eType, long lObjID) { }
    public virtual void OnCS_LEAVE_ACK(KQ_Session vSession, CS_LEAVE_ACK vRecord) { }
    public virtual void OnCS_OBJACT_LIST_ACK(KQ_Session vSession, CS_OBJACT_LIST_ACK vRecord) { }
    public virtual void OnCS_DEFEND_ACK(KQ_Session vSession, CS_DEFEND_ACK vRecord) { }
    public virtual void OnCS_GAMEROOMLIST_ACK(KQ_Session vSession, CS_GAMEROOMLIST_ACK vRecord) { }
    public virtual void OnCS_MONITEMDROP_ACK(CS_MONITEMDROP_ACK vRecord) { }
    public virtual void OnCS_MONSPAWN_ACK(CS_MONSPAWN_ACK vRecord) { }
    public virtual void OnCS_BOSSSPAWN_ACK(CS_BOSSSPAWN_ACK vRecord) { }
    public virtual void AddCS_OBJACTION(CS_OBJACTION vRecord) { }
    public virtual void ForceAutoUpdate() { }
}

// PENDING(widgets): the notice ticker; delete what collides.
public partial class KQ_UIBase
{
    public virtual void OnReceiveBMInfoMessage(CS_ADVERTISEMENT_ACK vRecord) { }
    /// <summary>
    /// Neither array is checked for null or equal length here, so an override that reads them in
    /// pairs must do that itself.
    /// </summary>
    public virtual void OnBattleSchedule(int[] vStarts, int[] vDurations) { }
}
