// The compiler wants these for each class of the system, which finds them by name.
const char __objc_class_name_NSObject, __objc_class_name_Protocol;
