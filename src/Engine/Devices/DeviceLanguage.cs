namespace Orvane.Engine;

/// <summary>
/// The system's language. The numbers travel to the service with the push token, so they never change.
/// </summary>
public enum DeviceLanguage
{
    Chinese = 6,
    English = 10,
    French = 14,
    German = 15,
    Japanese = 22,
    Korean = 23,
    Spanish = 34,
    Unknown = 42,
}
