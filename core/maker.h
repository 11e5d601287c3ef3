#pragma once

// Where the maker can be reached. The names lead nowhere yet: nobody should meet a real server by accident.
inline constexpr const char* MakerWebAddress = "https://arbenlo.example";
inline constexpr const char* MakerMailAddress = "info@arbenlo.example";
inline constexpr const char* PresetExchangeAddress = "http://www.arbenlo.example/yonlinepresetexchange.php";
inline constexpr const char* NotePostAddress = "http://www.arbenlo.example/submitnoteprog.php";
// The server knows notes of this product by it.
inline constexpr int NoteCheckConstant = 100003;
